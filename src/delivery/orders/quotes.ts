// The fee that a courier app asks for an address.
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { type Call, ChamaServicoAjax } from '../../core/link'
import { converteNumero } from '../../core/money'
import { createUUID, ehNumerico } from '../../core/text'
import { chamaMsgDaz } from '../../ui/message'
import { pedidoAtual } from '../state'
import { mudaPedido, preparaChamaWsRuasClienteDelivety } from './edits'

export const ehAppdelivery = (): boolean => jsonConfiguracoes.DeliveryApp !== 0
export const ehAppGestaoEntregas = (): boolean => jsonConfiguracoes.TipoGestaoDeliveryApp !== 0
export const ehAppdeliveryOrcamento = (): boolean =>
  ehAppdelivery() && Boolean(jsonConfiguracoes.DeliveryAppOrcamento)

export function chamaPesquisaTaxaFinal(): void {
  const { IDClienteRua, IDPedido, GUIDPedido } = pedidoAtual()!
  ChamaServicoAjax(
    'PesquisaTaxaEntrega',
    'retornachamaPesquisaTaxa',
    { IDClienteRua, GUID: createUUID(), IDPedido, GUIDPedido },
    { onSilence: PerguntaSeguirTaxaRua, onRefusal: PerguntaSeguirTaxaRua },
  )
}

export function retornachamaPesquisaTaxa(texto: string, { Parametros }: Call): void {
  const [GUID, fee = '', IDOrcamentoAppDelivery = ''] = texto.replaceAll(',', '.').split('|qbr|')
  if (GUID !== Parametros.GUID) return
  if (ehNumerico(fee) && Number(fee) >= 0) mudaPedido({ Taxa: converteNumero(fee), IDOrcamentoAppDelivery })
  else PerguntaSeguirTaxaRua()
}

function PerguntaSeguirTaxaRua(): true {
  chamaMsgDaz(
    'respostaPerguntaSeguirTaxaRua',
    'Erro ao pesquisar taxa de entrega, deseja utilizar a do cadastro local?',
    'Sim,Não',
  )
  return true
}

export function respostaPerguntaSeguirTaxaRua(resposta: string): void {
  if (resposta === 'Não') preparaChamaWsRuasClienteDelivety()
}
