// The fiscal document of an order in the orders view, once more: on paper, or by e-mail. It is the one that was issued.
import { type CupomEmAberto, cupons } from '../cash/orders/state'
import { leResposta } from '../cash/receipt'
import { validarEmailFinal } from '../core/documents'
import { jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import { type Call, ChamaServicoAjax } from '../core/server/link'
import { ImpressoraLocal } from '../device/own-printer'
import { imprimiCupomLocal } from '../printing/device-queue'
import { chamaMsgDaz } from '../ui/dialogs/message'
import { perguntaTexto } from '../ui/dialogs/prompt'
import { Toast, toastSuccess } from '../ui/toast'
import { perguntaTipoDocNFCeFinal } from './danfe'
import { danfe, documentos } from './kinds'

const reprintable: readonly number[] = [documentos.SAT, documentos.NFCe, documentos.NFe]
export const temReimpressao = ({ tipoDoc }: CupomEmAberto): boolean => reprintable.includes(tipoDoc)

/** The order that the questions are about. It needn't be the open one. */
let pedido: CupomEmAberto
const nome = (): string => `Pedido ${pedido.ID}`

export function clickChamaReimprimiCupom(it: number): void {
  pedido = cupons.jsonCuponsEmAberto[it]!
  if (pedido.tipoDoc === documentos.SAT)
    chamaMsgDaz('respostaReimprimirCupom', 'Reimprimir cupom?', 'Sim,Não', 'Cupom', { about: nome() })
  else perguntaTipoDocNFCeFinal(pedido.tipoDoc)
}

export function respostaReimprimirCupom(resposta: string): void {
  if (resposta === 'Sim') reimprime(danfe.impresso)
}

export async function voltaTipoDanfeNFCeReimprimir(TipoDanfeNFCe: number): Promise<void> {
  if (TipoDanfeNFCe === danfe.impresso) reimprime(danfe.impresso)
  else if (TipoDanfeNFCe === danfe.email) await perguntaEmail(pedido.EmailEnviado ?? '')
}

async function perguntaEmail(offered: string): Promise<void> {
  const Email = (
    await perguntaTexto('Enviar para qual e-mail?', { texto: offered, assunto: { about: nome() } })
  )?.trim()
  if (Email === undefined) return
  if (validarEmailFinal(Email)) reimprime(danfe.email, Email)
  else {
    Toast('Email inválido')
    await perguntaEmail(Email)
  }
}

function reimprime(TipoDanfeNFCe: number, Email = ''): void {
  ChamaServicoAjax(
    'ReimprimirDocFiscal',
    'retornaReimprimirDocFiscal',
    {
      IDPedido: pedido.ID,
      GUIDPedido: pedido.GUID,
      IDPDV: jsonConfiguracoesTerminal.IDPDV,
      TipoDanfeNFCe,
      Email,
      ImpressoraLocal: ImpressoraLocal(),
    },
    { context: { pedido, Email } },
  )
}

/** Beside its number the answer brings the document or, for an e-mail, what became of that. */
export function retornaReimprimirDocFiscal(
  texto: string,
  { context: { pedido, Email } }: Call<{ pedido: CupomEmAberto; Email: string }>,
): void {
  const { feito, partes } = leResposta(texto)
  const [resposta = '', documento = ''] = partes
  if (!feito) chamaMsgDaz(resposta.trim() || 'Erro ao reimprimir o documento')
  else if (Email) {
    pedido.EmailEnviado = Email
    chamaMsgDaz(documento.trim() || `Documento enviado para ${Email}`)
  } else {
    if (documento) imprimiCupomLocal(documento, pedido.tipoDoc)
    toastSuccess(`Reimpressao OK\nPedido ${pedido.ID}`)
  }
}
