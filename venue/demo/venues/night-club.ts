// A night club: guests get their cards at the door, and pay them before the exit.
import type { DemoVenue } from './kind'

export const nightClub: DemoVenue = {
  title: 'casa noturna, com portaria e cartões',
  settings: { Nome: 'Clube Meia-Noite', Portaria: true, GerarCartoes: true },
}
