// Promoters of tables and cards.

import { type PromoterLink, promoterLinks, promoterOf } from '../../books/door/promoters'
import { endLastNight } from '../../books/leaving'
import type { Parameters } from '../../server/parameters'
import type { Venue } from '../../store'

export function retornaTemPromoterMesaCartao(p: Parameters, venue: Venue): string {
  return String(promoterOf(venue, p.number('Mesa')))
}

export function retornaPromoterMesaCartao(p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(promoterLinks, { IDPromoter: p.number('IDOperador') }))
}

export function chamaWsGravarPromoterMesaCartao(p: Parameters, venue: Venue): string {
  const links = p.list<PromoterLink>('jsonGravarPromoterMesa')
  endLastNight(venue)
  for (const link of links) {
    const there = venue.get(promoterLinks, link.Mesa)
    // Terminals know this failure by the name of the key.
    if (there && there.GUID !== link.GUID) throw new Error(`PK_PromoterMesaCartao: ${link.Mesa}`)
    venue.put(promoterLinks, link)
  }
  return String(links.length)
}

export function chamaWsCancelarPromoterMesaCartao(p: Parameters, venue: Venue): string {
  const links = p.list<PromoterLink>('jsonCancelarPromoterMesa')
  // The list on the screen may be old: other guests have come since, whom somebody else has brought.
  const standing = links.filter(({ GUID, Mesa }) => venue.get(promoterLinks, Mesa)?.GUID === GUID)
  venue.remove(promoterLinks, ...standing)
  return String(links.length)
}
