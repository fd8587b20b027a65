// The courier apps. This venue has an account with none: it records what it is asked, and answers as a test.
import { addresses, addressRow } from '../books/customers'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'

/** What the test courier asks beyond the street's own fee. */
const surcharge = 2.5

export function PesquisaTaxaEntrega(p: Parameters, venue: Venue): string {
  const address = venue.get(addresses, p.number('IDClienteRua'))
  const quote = address
    ? [(addressRow(venue, address).Taxa + surcharge).toFixed(2), `TESTE-${venue.next('orcamento')}`]
    : ['Endereço não encontrado', '']
  return [p.text('GUID'), ...quote].join('|qbr|')
}
