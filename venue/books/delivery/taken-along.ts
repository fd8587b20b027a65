// What drivers have with them until they hand it in: the orders that are out, and what they took along for one that is
// theirs no more. Somebody else may be out with that by now, nobody may have wanted it, or it was paid at the till.
import { ehCartaoNaEntrega } from '../../../src/core/downloaded/payment-kinds'
import { fomataValorNumerico } from '../../../src/core/money'
import type { Levado, PedidoAReceber } from '../../../src/delivery/orders/records'
import { paymentForms } from '../../demo/payment-forms'
import { records, type Venue } from '../../store'
import {
  type Delivery,
  deliveryOf,
  listedDeliveries,
  type Progress,
  plannedPayments,
  progress,
  totalOf,
} from './deliveries'
import { orderRow } from './rows'

interface Left extends Levado {
  GUIDPedido: string
  Entregador: number
  /** What became of the order. */
  Encerrado: string
}

const keyOf = (GUIDPedido: string, Entregador: number): string => `${GUIDPedido} ${Entregador}`
const leftWithDrivers = records('levadoPorEntregadores', ({ GUIDPedido, Entregador }: Left) =>
  keyOf(GUIDPedido, Entregador),
)

/** What its driver takes along for an order: the change, and a card terminal. */
export function takenFor(venue: Venue, found: Delivery): Levado {
  const { payments, change: Troco } = plannedPayments(venue, found)
  const Maquininha = payments.some(({ IDFormaPagamento }) => {
    const form = venue.get(paymentForms, IDFormaPagamento)
    return form !== undefined && ehCartaoNaEntrega(form)
  })
  return { Troco, Maquininha }
}

/** An order is its driver's no more: what he took along for it still is. */
export function keepTaken(
  venue: Venue,
  { GUID: GUIDPedido, Entregador }: Progress,
  { Troco, Maquininha }: Levado,
  Encerrado: string,
): void {
  if (!Entregador || !(Troco > 0 || Maquininha)) return
  const before = venue.get(leftWithDrivers, keyOf(GUIDPedido, Entregador))
  const all = fomataValorNumerico(Troco + (before?.Troco ?? 0))
  venue.put(leftWithDrivers, { GUIDPedido, Entregador, Troco: all, Maquininha, Encerrado })
}

/** A driver leaves with an order that he had before: what he still has of it goes along again. */
export function takeAgain(venue: Venue, GUIDPedido: string, Entregador: number, { Troco }: Levado): void {
  const before = venue.get(leftWithDrivers, keyOf(GUIDPedido, Entregador))
  if (!before) return
  const rest = fomataValorNumerico(before.Troco - Troco)
  if (rest > 0) venue.put(leftWithDrivers, { ...before, Troco: rest, Maquininha: false })
  else venue.remove(leftWithDrivers, before)
}

/** A driver hands in what he took along for an order that isn't received from him. Whether he still had it. */
export function handIn(venue: Venue, GUIDPedido: string, Entregador: number): boolean {
  const left = venue.get(leftWithDrivers, keyOf(GUIDPedido, Entregador))
  if (left) venue.remove(leftWithDrivers, left)
  return left !== undefined
}

/** Everything that is to be received: the orders, as they are to be paid, and what drivers hand in besides. */
export function toBeReceived(venue: Venue): PedidoAReceber[] {
  const nothing: Levado = { Troco: 0, Maquininha: false }
  const orders = listedDeliveries(venue)
    .filter(({ state }) => !state.Recebida || state.Entregador)
    .map((found) => ({
      ...orderRow(venue, found),
      ...nothing,
      Total: found.state.Recebida ? 0 : totalOf(found.order, found.items),
      Encerrado: found.state.Recebida ? 'Já pago' : '',
    }))
  return [
    ...orders,
    ...venue.find(leftWithDrivers).map((left) => {
      const found = deliveryOf(venue, venue.get(progress, left.GUIDPedido)!)
      const state = { ...found.state, Entregador: left.Entregador, Saida: null }
      return { ...orderRow(venue, { ...found, state }), ...left, Total: 0 }
    }),
  ]
}
