import { type Call, ChamaServicoAjax, type Options } from '../../core/link'
import type { VendaEnviada } from '../../core/records/kinds'
import { keep } from '../../core/records/store'
import { ehBalcao } from '../../core/state'
import { store } from '../../core/storage'
import { counterAccount } from '../../tables/account'
import { chamaMsgDaz } from '../../ui/message'
import { desbloqueiaPagamentoSeguranca } from '../guard'
import { registrosDaVenda } from '../records/sale-records'
import { finalizaVendaNumerada } from './completion'
import { pedidoDaVenda } from './order-request'
import { esqueceVendas } from './unanswered'

export interface Numero {
  ID: number
  /** The number called out at the counter. */
  IDAleatorio: number
  /** The fiscal document, for this device's own printer. */
  Comprovante: string
}

/** The number of a sale, or why it has none; empty when the server has no answer, absent when nobody could ask it. */
export type Answer = Numero | string | undefined

/** Where a reply function leaves what it has read. */
type Asked = { answer?: Answer }

function read(texto: string): Answer {
  const failed = 'Erro ao inserir numero de Pedido'
  try {
    const { msg, ID, IDAleatorio, Comprovante } = JSON.parse(texto)
    if (!msg && Number(ID) > 0) return { ID: Number(ID), IDAleatorio, Comprovante }
    return (
      String(msg ?? '')
        .replaceAll('|QBR|', '\n')
        .trim() || failed
    )
  } catch {
    // What the server failed with.
    return texto.trim() || failed
  }
}

export function retornachamaWsretornaNumeroPedido(texto: string, { context }: Call<Asked>): void {
  context.answer = read(texto)
}

export function retornaverificaRetornoPostNumeroPedido(texto: string, { context }: Call<Asked>): void {
  context.answer = texto.trim() && read(texto)
}

/** How long the server may take: a fiscal document has to be authorised somewhere else. */
export const tempoNumero = 150000

/** Asks for the number of a sale. */
export async function pedeNumero(venda: VendaEnviada): Promise<Answer> {
  const asked: Asked = {}
  await ChamaServicoAjax('retornaNumeroPedido', 'retornachamaWsretornaNumeroPedido', venda.Parametros, {
    context: asked,
    time: tempoNumero,
    long: true,
    resultBy: 'RetornaSituacaoGetNumeroPedido',
    beforePost: (IDPost) =>
      keep({ jsonVendasEnviadas: [Object.assign(venda, { IDPost, Hora: Date.now() })] }),
    // Once the sale was posted, whether it counts matters more than what became of the connection.
    onSilence: () => venda.IDPost !== undefined,
  })
  const answer = asked.answer ?? (await procuraNumero(venda))
  if (answer && typeof answer === 'string') esqueceVendas((other) => other === venda)
  return answer
}

/** Asks once more for the answer to a sale that was posted. */
export async function procuraNumero({ IDPost }: VendaEnviada, screen?: Options['screen']): Promise<Answer> {
  if (IDPost === undefined) return undefined
  const asked: Asked = {}
  await ChamaServicoAjax(
    'RetornaSituacaoGetNumeroPedido',
    'retornaverificaRetornoPostNumeroPedido',
    { IDPost },
    { context: asked, screen, onSilence: () => true, onRefusal: () => true },
  )
  return asked.answer
}

/** Has the sale on the screen numbered, and ends it. Without a number it stays there as it is. */
export async function chamaWsretornaNumeroPedidoFinal(): Promise<void> {
  if (ehBalcao()) store('MesaAtual', counterAccount)
  const Parametros = pedidoDaVenda()
  const registros = registrosDaVenda()
  const venda: VendaEnviada = { GUID: registros.jsonPedido[0].GUID, Parametros, registros, Hora: 0 }
  try {
    const answer = await pedeNumero(venda)
    if (typeof answer === 'object') await finalizaVendaNumerada(venda, answer)
    else if (answer) chamaMsgDaz(answer)
    else if (venda.IDPost !== undefined)
      chamaMsgDaz(
        'O servidor não confirmou esta venda.\nFinalize de novo: ela não será registrada duas vezes.',
      )
  } finally {
    desbloqueiaPagamentoSeguranca()
  }
}
