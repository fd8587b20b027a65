// What a paid order sold, wherever it is kept: at the counter, or on an account, as deliveries have one too.
import type { Venue } from '../store'
import { items as accountItems, type SentItem } from './items'
import { items as counterItems } from './records'

export const soldWith = (venue: Venue, GUID: string): SentItem[] => [
  ...(venue.find(counterItems, { GUIDPedido: GUID }) as unknown as SentItem[]),
  ...venue.find(accountItems, { Venda: GUID }),
]
