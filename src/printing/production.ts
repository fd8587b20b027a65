// What a paid order makes the venue print: a ticket at each place that makes a part of it, one for each unit of what is
// handed out against tickets, and a list where the customer picks orders up.

import { guard } from '../core/calls'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import type { Impresso, Pedido } from '../core/records/kinds'
import { keep, waitingIn } from '../core/records/store'
import { isUnprinted } from '../core/records/upload'
import { state } from '../core/state'
import { Toast } from '../ui/toast'
import { impressosDoCaixa } from './cash-desk'
import { imprimeTicket1a1 } from './item-tickets'
import { novoImpresso, tipos } from './jobs'
import { ticketBoqueta } from './pickup-ticket'
import { locaisDeProducao } from './production-places'
import { producaoDoLocal } from './production-ticket'

/** Makes the tickets of the orders that have none yet. They need the menu: until it has come the orders wait. */
export function ImprimirItens(): void {
  if (!state.carregamentoCardapioOK) return
  for (const entry of [...waitingIn('jsonPedido')].filter(isUnprinted)) {
    const pedido = entry.record
    const jsonImpressos: Impresso[] = []
    try {
      // The server prints what is sold on a counter sale that was set aside under a name, also what only comes with its payment.
      if (!pedido.GUIDBalcao) for (const job of ImprimirItensFinal(pedido)) jsonImpressos.push(job)
    } catch (error) {
      Toast(error)
    }
    pedido.Impresso = 1
    // In one step, so that no ticket is lost and none is made twice.
    guard(() => keep({ jsonPedido: [pedido], jsonImpressos }))
  }
}

/** Makes an order's tickets one after another: those before a failure still print. */
export function* ImprimirItensFinal(pedido: Pedido): Generator<Impresso, void> {
  const places = locaisDeProducao(pedido)
  const names = places.map(({ LocalImpressao }) => LocalImpressao).join(', ')
  const pickup: { place: string; items: string }[] = []
  for (const [index, place] of places.entries()) {
    const { tickets, boqueta } = producaoDoLocal(pedido, place, `${index + 1}/${places.length} - ${names}`)
    for (const ticket of tickets) yield novoImpresso(ticket, place.ID, tipos.producao)
    if (boqueta) pickup.push({ place: place.LocalImpressao, items: boqueta })
  }
  if (jsonConfiguracoes.Ticket1a1) yield* imprimeTicket1a1(pedido)
  if (!pickup.length) return
  const list = ticketBoqueta(
    pedido,
    pickup.map(({ place }) => place),
    pickup.map(({ items }) => items).join(''),
  )
  yield* impressosDoCaixa(list, tipos.boqueta)
}
