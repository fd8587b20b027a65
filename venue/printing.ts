// Prints what the server composes itself. The venue's print places are pages to look at (`paper/`), so a job is
// printed once it is among the print jobs.
import { randomUUID } from 'node:crypto'
import { add, printJobs } from './records'
import type { Venue } from './store'

interface Job {
  IDLocalImpressao: number
  Texto: string
  Terminal: number
  /** 1 production ticket, 3 supply, 4 withdrawal, 5 cash closing … */
  IDTipoImpressao: number
}

export const print = (venue: Venue, job: Job): void => add(venue, printJobs, { GUID: randomUUID(), ...job })
