// The days on which cash was opened. Reports go by these: a night belongs to the day on which it began.

import { dateText } from '../../src/core/dates'
import { dateOf } from '../dates'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'
import type { CashSession } from './cash'
import { cashSessions } from './cash'

export const dayOf = ({ DataCaixa }: CashSession): string => dateText(dateOf(DataCaixa), false)

/** The sessions that a report is about: those of its day, or the one that it names. */
export function sessionsAskedFor(p: Parameters, venue: Venue): CashSession[] {
  const GUID = p.text('GUIDAbertura')
  return venue
    .find(cashSessions)
    .filter((session) => (GUID ? session.GUID === GUID : dayOf(session) === p.text('DataCaixa')))
}
