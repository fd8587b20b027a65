// Which promoter brought the guests of a table or card.
import { records, type Venue } from '../store'

export interface PromoterLink {
  GUID: string
  Mesa: number
  IDPromoter: number
  ComissaoPromoter: number
  ComissaoPromoterPorValor: boolean
}

export const promoterLinks = records('promotersMesas', (link: PromoterLink) => link.Mesa, {
  by: ['IDPromoter'],
})

export const promoterOf = (venue: Venue, Mesa: number): number =>
  venue.get(promoterLinks, Mesa)?.IDPromoter ?? 0
