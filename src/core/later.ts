// Steps that a flow already calls and whose screens are still to come. Each says what the user asked for, so that
// a touch is never silent. When the function exists, its entry goes and its callers call it directly.
import { Toast } from '../ui/toast'
import { callByName, isName } from './calls'

export const later = {
  // Delivery orders and drivers
  selecionaFinalizaEntregaFormaDePagamentoFinal: 'Pagamento da entrega',
  finalizaVendaEntregaFinal2: 'Finalização da entrega',
  verificaAcessoRelatorio1: 'Mapa de entregadores',
  OpcaoEdicaoDelivery: 'Edição do pedido',
  respondePerguntTipoApp: 'App entregador',
  carregaMapaEntregas: 'Mapa de entregas',
  abreFechaTelaFinalizaEntrega: 'Finalização da entrega',
  chamaTelaFinalizaEntrega: 'Finalização da entrega',
  carregaFinalizaEntregaPagamentosSelecionados: 'Finalização da entrega',
  chamaWsreceberEntrega: 'Recebimento da entrega',
} as const satisfies Record<string, string>

export function callLater(name: keyof typeof later, ...args: unknown[]): void {
  if (isName(name)) (callByName as (name: string, ...args: unknown[]) => void)(name, ...args)
  else Toast(`${later[name]}: ainda não disponível neste terminal`)
}
