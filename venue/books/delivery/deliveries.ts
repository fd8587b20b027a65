// Delivery orders. What terminals say of one (`deliveries`, its payments) is replaced by each later sending; what happens
// to it at the venue (`progress`: driver, document, courier, receipt) is nothing that a terminal's copy can undo. Its
// items stand on an account of their own until it is received.
import { fomataValorNumerico } from '../../../src/core/money'
import { telas } from '../../../src/core/state'
import { plain } from '../../../src/core/text'
import type { PagamentoEntrega, PedidoEntrega } from '../../../src/delivery/orders/records'
import { paymentForms } from '../../demo/payment-forms'
import { refuse } from '../../refusal'
import type { Parameters } from '../../server/parameters'
import { records, type Venue } from '../../store'
import { type Account, accountAt } from '../accounts'
import { amountOf, type Item, itemsOf } from '../items'
import { deliveries, deliveryPayments } from '../records'

export interface Progress {
  GUID: string
  ID: number
  IDCliente: number
  /** When it was first ordered. */
  Hora: number
  /** The terminal that received it; 0 while it is open. */
  Recebida: number
  Entregador: number | null
  /** When the driver left, or the customer was called to the counter. */
  Saida: number | null
  Retornou: number
  IDNSUFiscal: number | null
  /** What the last driver's coupon said. */
  Cupom?: string
  /** The courier app: whether it may be called by itself, and the call that was made. */
  SemChamadaAutomatica?: boolean
  Chamada?: { App: number; Protocolo: string }
  /** What a platform says of its order. */
  Plataforma?: {
    NSU: string
    Combinada?: number
    IfoodReturnCode?: string
    /** The address that its customer asks for, until that is answered. */
    Endereco?: Pick<PedidoEntrega, 'TipoRua' | 'NomeRua' | 'EnderecoNumero' | 'Bairro'>
  }
}

export const progress = records('andamentoDasEntregas', (record: Progress) => record.GUID, {
  by: ['ID', 'IDCliente', 'Recebida'],
})

export interface Delivery {
  order: PedidoEntrega
  state: Progress
}

export const deliveryOf = (venue: Venue, state: Progress): Delivery => ({
  order: venue.get(deliveries, state.GUID) as unknown as PedidoEntrega,
  state,
})

export const changeOrder = (venue: Venue, { order }: Delivery, changes: Partial<PedidoEntrega>): void =>
  venue.put(deliveries, { ...order, ...changes })

export const advance = (venue: Venue, { state }: Delivery, changes: Partial<Progress>): void =>
  venue.put(progress, { ...venue.get(progress, state.GUID)!, ...changes })

export const accountOf = (venue: Venue, { ID }: Pick<Progress, 'ID'>): Account =>
  accountAt(venue, { Mesa: ID, GUIDBalcao: '', Tela: telas.entrega })

export const deliveryItems = (venue: Venue, { state }: Pick<Delivery, 'state'>): Item[] =>
  itemsOf(venue, accountOf(venue, state))

export const plannedPayments = (venue: Venue, { GUID, GuidImpressao }: PedidoEntrega): PagamentoEntrega[] =>
  venue
    .find(deliveryPayments, { GUIDPedido: GUID, GuidImpressao })
    .map((payment) => ({ ...payment, Valor: Number(payment.Valor) }) as unknown as PagamentoEntrega)
    // Terminals send names without their accents.
    .map((payment) => {
      const { Nome = '' } = venue.get(paymentForms, payment.IDFormaPagamento) ?? {}
      return plain(Nome) === plain(payment.Nome) ? { ...payment, Nome } : payment
    })

export const totalOf = (
  { Taxa, ValorDesconto }: Pick<PedidoEntrega, 'Taxa' | 'ValorDesconto'>,
  items: readonly Item[],
): number => fomataValorNumerico(items.reduce((sum, item) => sum + amountOf(item), Taxa - ValorDesconto))

/** The orders that aren't received yet, each with its items. One whose items were all cancelled is over. */
export const openDeliveries = (
  venue: Venue,
  fields: Partial<Progress> = {},
): (Delivery & { items: Item[] })[] =>
  venue
    .find(progress, { Recebida: 0, ...fields })
    .map((state) => deliveryOf(venue, state))
    .map((found) => ({ ...found, items: deliveryItems(venue, found) }))
    .filter(({ items }) => items.length)

/** The order that a request names, by its GUID or else by its number. */
export function namedDelivery(
  p: Parameters,
  venue: Venue,
  GUID = p.text('GUIDPedido'),
): Delivery | undefined {
  const state = GUID ? venue.get(progress, GUID) : venue.find(progress, { ID: p.number('IDPedido') })[0]
  return state && deliveryOf(venue, state)
}

/** The same, as long as something can still be done with it. */
export function openDelivery(p: Parameters, venue: Venue, GUID?: string): Delivery {
  const found = namedDelivery(p, venue, GUID) ?? refuse('Pedido não encontrado!')
  const { ID, Recebida } = found.state
  return Recebida ? refuse(`O pedido ${ID} já foi recebido no terminal ${Recebida}!`) : found
}

/** Stops a change to the account of an order that has left, or whose document says what was sold. */
export function requireEditable(venue: Venue, { Tela, Mesa }: Account): void {
  const [state] = Tela === telas.entrega ? venue.find(progress, { ID: Mesa }) : []
  if (state?.Entregador) refuse('Entregador já saiu, edição não permitida!')
  if (state && state.IDNSUFiscal !== null) refuse('Pedido já tem documento fiscal, edição não permitida!')
}

const numbers = records('numerosDasEntregas', (number: { GUID: string; ID: number }) => number.GUID)

/** The number of a new order. It is given once, and books nothing. */
export function numberFor(venue: Venue, GUID: string): number {
  if (!GUID) throw new Error('GUID está vazio')
  const number = venue.get(numbers, GUID) ?? { GUID, ID: venue.next('pedido') }
  venue.put(numbers, number)
  return number.ID
}

/** Notes that a courier of an app is called for an order, unless one was. */
export function callCourier(venue: Venue, found: Delivery, App: number): void {
  if (!found.state.Chamada)
    advance(venue, found, { Chamada: { App, Protocolo: `TESTE-${venue.next('chamada')}` } })
}
