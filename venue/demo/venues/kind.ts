// A sort of venue to try. Door control, club members and the state's fiscal rules are settings of a whole venue.
import type { Configuracoes, ConfiguracoesTerminal } from '../../../src/core/downloaded/settings'
import type { Venue } from '../../store'

export interface DemoVenue {
  /** What it is, for whoever starts it. */
  title: string
  /** What differs from the bar's settings. */
  settings: Partial<Configuracoes>
  /** What differs from the bar's terminals, by their numbers. */
  terminals?: Record<number, ConfiguracoesTerminal>
  /** Adds the records that its screens need to be tried. */
  prepare?: (venue: Venue) => void
}
