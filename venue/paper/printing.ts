// Prints what the server composes itself. The venue's print places are pages to look at (`paper/`), so a job is
// printed once it is among the print jobs.
import { randomUUID } from 'node:crypto'
import type { TipoImpressao } from '../../src/printing/jobs'
import { addPrintJob } from '../books/records'
import { registrations } from '../books/terminals'
import { places, placesFor } from '../demo/places'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'

interface Job {
  IDLocalImpressao: number
  Texto: string
  Terminal: number
  IDTipoImpressao: TipoImpressao
}

export const print = (venue: Venue, job: Job): void => addPrintJob(venue, { GUID: randomUUID(), ...job })

/** Prints a receipt at the cash desk, unless the terminal that asked prints the answer on a printer of its own. */
export function printAtDesk(
  venue: Venue,
  p: Parameters,
  Texto: string,
  IDTipoImpressao: TipoImpressao,
): void {
  if (!p.number('ImpressoraLocal')) printForTerminal(venue, p, Texto, IDTipoImpressao)
}

/** Prints at the cash desk of the terminal that asked, whatever printer it has. */
export function printForTerminal(
  venue: Venue,
  p: Parameters,
  Texto: string,
  IDTipoImpressao: TipoImpressao,
): void {
  const [terminal] = venue.find(registrations, { GUID: p.text('GuidTerminal') })
  if (!terminal) return
  const { Terminal } = terminal
  print(venue, {
    IDLocalImpressao: placesFor(venue, Terminal)(places.Caixa).ID,
    Texto,
    Terminal,
    IDTipoImpressao,
  })
}
