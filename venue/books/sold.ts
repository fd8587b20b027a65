// What a paid order sold, wherever it is kept: at the counter, on an account, or for delivery.
import type { Venue } from '../store'
import { items as accountItems, type SentItem } from './items'
import { items as counterItems, movements } from './records'

export function soldWith(venue: Venue, GUID: string): SentItem[] {
  const recorded = [
    ...venue.find(counterItems, { GUIDPedido: GUID }),
    ...venue.find(movements, { GuidPedido: GUID }),
  ]
  return [...(recorded as SentItem[]), ...venue.find(accountItems, { Venda: GUID })]
}
