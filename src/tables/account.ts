// Which account is being served: the one place that everybody asks.
import { ehEntrega, ehMesaCartao } from '../core/state'
import { stored } from '../core/storage'
import { state as sale } from '../sales/state'
import { type ItemEnviado, state } from './state'

/** The numbers under which the server books what is sold at the counter and what is delivered. */
export const counterAccount = -9999
export const deliveryAccount = -8888

const whole = (key: string): number => Number.parseInt(stored(key) ?? '', 10) || 0

/** The table or card in service, 0 for none; the counter and the deliveries have numbers of their own. */
export function retMesaAtual(): number {
  if (ehMesaCartao()) return whole('MesaAtual')
  return ehEntrega() ? deliveryAccount : counterAccount
}

/** The delivery order in service, 0 for none. */
export const retPedidoAtual = (): number => whole('IDPedidoAtual')
export const retGUIDPedidoAtual = (): string => stored('GUIDPedidoAtual') ?? ''

/** The counter sale in service, once it was set aside under a customer's name. */
export const retNomeBalcaoAtual = (): string => sale.NomeBalcaoAtual
export const retGUIDBalcaoAtual = (): string => (sale.NomeBalcaoAtual ? sale.GUIDBalcaoAtual : '')

/** Whether other tables are grouped under the one in service. */
export const temMesasAgrupadas = (): boolean =>
  ehMesaCartao() && Boolean(state.jsonMesasAgrupadas[0]?.MesasAgrupadas.trim())

/** What the server already holds of the account in service; of a counter sale, once it was set aside under a name. */
export function itensEnviados(): ItemEnviado[] {
  const sent = state.jsonMovimentacao
  if (ehMesaCartao()) {
    const table = retMesaAtual()
    return table > 0 ? sent.filter((item) => item.Mesa === table) : []
  }
  if (ehEntrega()) {
    const [order, guid] = [retPedidoAtual(), retGUIDPedidoAtual()]
    return order > 0 ? sent.filter((item) => item.IDPedido === order && item.GUIDPedido === guid) : []
  }
  const guid = retGUIDBalcaoAtual()
  return guid ? sent.filter((item) => item.GUIDBalcao === guid) : []
}
