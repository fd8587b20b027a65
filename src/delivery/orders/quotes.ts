// The fee that a courier app asks for an address: as the fee of the order in hand, or as a quote before a call.
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { fomataValorNumerico, formataValor } from '../../core/money'
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { guid } from '../../core/shape'
import { createUUID, ehNumerico } from '../../core/text'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { procuraTaxaDoPedido } from '../customers/fees'
import { faltaTaxa } from '../state'
import { chamawsChamarEntregadorApp, IDDeliveryAppSelecionado, nomeDoApp, ryd } from './couriers'
import { mudaPedido, preparaChamaWsRuasClienteDelivety } from './edits'
import { chaveDe, pedidoEmVista } from './in-view'
import { nomeDoPedido } from './records'

export const ehAppdelivery = (): boolean => jsonConfiguracoes.DeliveryApp !== 0
export const ehAppGestaoEntregas = (): boolean => jsonConfiguracoes.TipoGestaoDeliveryApp !== 0
export const ehAppdeliveryOrcamento = (): boolean =>
  ehAppdelivery() && Boolean(jsonConfiguracoes.DeliveryAppOrcamento)

export function chamaPesquisaTaxaFinal(orcamento = false): void {
  const pedido = pedidoEmVista()!
  const semResposta = (): boolean => !orcamento && PerguntaSeguirTaxaRua()
  ChamaServicoAjax(
    'PesquisaTaxaEntrega',
    'retornachamaPesquisaTaxa',
    {
      IDClienteRua: pedido.IDClienteRua,
      GUID: createUUID(),
      ...chaveDe(pedido),
      ...(orcamento && IDDeliveryAppSelecionado && { IDDeliveryAppSelecionado }),
    },
    { context: orcamento, onSilence: semResposta, onRefusal: semResposta },
  )
}

export function retornachamaPesquisaTaxa(
  texto: string,
  { Parametros, context: orcamento }: Call<boolean>,
): void {
  const [GUID, answer, IDOrcamentoAppDelivery = ''] = texto.split('|qbr|')
  if (answer !== undefined && guid(GUID) !== Parametros.GUID) return
  const fee = (answer ?? '').replace(',', '.')
  const Taxa = ehNumerico(fee) && Number(fee) >= 0 ? fomataValorNumerico(fee) : undefined
  if (orcamento) mostraOrcamento(Taxa, answer ?? texto)
  else if (Taxa === undefined) PerguntaSeguirTaxaRua()
  else mudaPedido({ Taxa, IDOrcamentoAppDelivery })
}

function mostraOrcamento(Taxa: number | undefined, answer: string): void {
  const pending = IDDeliveryAppSelecionado === ryd && Boolean(jsonConfiguracoes.RYDCotacaoPendente)
  if (Taxa === undefined) chamaMsgDaz(pending ? answer : 'Erro ao pesquisar taxa de entrega')
  else
    chamaMsgDaz(
      'respondePerguntaSeChamaEntregadorOrcamento',
      `${[nomeDoPedido(pedidoEmVista()!), nomeDoApp()].filter(Boolean).join('\n')}\nO valor da taxa fica: ${formataValor(Taxa)}\n${pending ? 'Cotação pendente no painel da RYD!' : 'Chamar entregador?'}`,
      pending ? 'OK' : 'Sim,Não',
      'Entregador',
    )
}

export function respondePerguntaSeChamaEntregadorOrcamento(resposta: string): void {
  if (resposta === 'Sim') chamawsChamarEntregadorApp()
}

function PerguntaSeguirTaxaRua(): true {
  chamaMsgDaz(
    'respostaPerguntaSeguirTaxaRua',
    'Erro ao pesquisar taxa de entrega, deseja utilizar a do cadastro local?',
    'Sim,Não',
    'KivPDV',
    'warns',
  )
  return true
}

export function respostaPerguntaSeguirTaxaRua(resposta: string): void {
  if (resposta === 'Não') preparaChamaWsRuasClienteDelivety()
  else if (faltaTaxa()) procuraTaxaDoPedido()
}
