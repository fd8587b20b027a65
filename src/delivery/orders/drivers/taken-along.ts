// What a driver took along for an order that is taken away from him: whoever does that asks for it. Until he has handed it
// in, the server lists it among what is to be received from him.

import type { Settled } from '../../../core/calls'
import { jsonConfiguracoes } from '../../../core/downloaded/settings'
import { formataValor } from '../../../core/money'
import { type Call, ChamaServicoAjax, type Ending, type Options } from '../../../core/server/link'
import { capitalize, ehNumerico } from '../../../core/text'
import { cobranca, emDinheiro, naMaquininha } from '../../../sales/planned'
import { chamaMsgDaz } from '../../../ui/dialogs/message'
import { avisaRecusa, leRegistros, motivoDoErro } from '../../replies'
import { chaveDe } from '../in-view'
import { type DadosEntrega, PagamentoEntrega } from '../records'
import { interrompeRecebimento } from './receiving-run'

type Levada = Pick<DadosEntrega, 'IDPedido' | 'GUIDPedido' | 'Entregador' | 'EntregadorNome'>

/** Nobody could find it out: that isn't nothing. */
function mandaConferir({ EntregadorNome, IDPedido }: Levada): true {
  const nome = capitalize(EntregadorNome)
  chamaMsgDaz(`Confira com ${nome} se ele levou troco ou maquininha com o pedido ${IDPedido}!`)
  return true
}

/** Looks up what went along with an order of this total, and asks whether it is back. */
export function perguntaOQueLevou(pedido: DadosEntrega, total: number | undefined): void {
  const semResposta = () => mandaConferir(pedido)
  ChamaServicoAjax(
    'RetornaEntregaCaixaClientesDelivery',
    'retornaPagamentosDaSaida',
    { IDCliente: pedido.IDCliente, ...chaveDe(pedido) },
    { context: { pedido, total }, onSilence: semResposta, onRefusal: semResposta },
  )
}

let levada: Levada

export function retornaPagamentosDaSaida(
  texto: string,
  { context: { pedido, total } }: Call<{ pedido: Levada; total: number | undefined }>,
): void {
  const planejados = leRegistros(PagamentoEntrega, texto)
  if (!planejados) return void mandaConferir(pedido)
  // Without the total nobody can tell how much of the cash is change.
  const troco = total === undefined ? undefined : cobranca(planejados, total, emDinheiro).troco
  const levou = [
    troco === undefined
      ? planejados.some(emDinheiro) && 'talvez troco'
      : troco > 0 && `R$ ${formataValor(troco)} de troco`,
    planejados.some(naMaquininha) && 'a maquininha',
  ].filter(Boolean)
  if (!levou.length) return
  levada = pedido
  chamaMsgDaz(
    'respondeDevolveu',
    `${capitalize(pedido.EntregadorNome)} levou ${levou.join(' e ')} com o pedido ${pedido.IDPedido}. Já devolveu?`,
    'Sim,Não',
    'Entregador',
    'warns',
  )
}

export function respondeDevolveu(resposta: string): void {
  // A server that keeps no such list has nothing to note.
  if (resposta === 'Sim') acertaEntregador(levada, () => {}, { screen: 'unwatched', onRefusal: () => true })
}

/** A driver has handed in what he took along for an order that isn't received from him. */
export const acertaEntregador = (
  pedido: Levada,
  done: () => void,
  options: Pick<Options, 'screen' | 'onRefusal'> = {},
): Settled<Ending> =>
  ChamaServicoAjax(
    'AcertarEntregador',
    'retornaAcertarEntregador',
    {
      IDParceiro: jsonConfiguracoes.IDParceiro,
      ...chaveDe(pedido),
      IDEntregador: pedido.Entregador ?? 0,
    },
    { ...options, context: done },
  )

export function retornaAcertarEntregador(texto: string, { context: done }: Call<() => void>): void {
  if (ehNumerico(texto)) return void done()
  avisaRecusa(motivoDoErro(texto))
  interrompeRecebimento()
}
