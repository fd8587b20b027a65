// The devices that were registered as terminals of this venue. A terminal number belongs to the device that was
// registered with it last.
import { records, type Venue } from '../store'

interface Registration {
  Terminal: number
  GUID: string
}

export const registrations = records('terminais', (terminal: Registration) => terminal.Terminal, {
  by: ['GUID'],
})

export const isRegistered = (venue: Venue, GUID: string): boolean =>
  venue.find(registrations, { GUID }).length > 0
