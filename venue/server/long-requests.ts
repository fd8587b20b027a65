// Requests too long for an address come by POST: the terminal reserves an id, posts under it, and asks for the answer
// until it is there. An answer is kept with the work that it tells of, so it survives a restart.
import { records, type Venue } from '../store'

interface LongRequest {
  ID: number
  StatusOK: boolean
  /** The work failed and `Resposta` says why. */
  Exeption: boolean
  Resposta: string
  /** When it was reserved or answered, in ms. */
  Hora: number
}

const longRequests = records('postagens', (request: LongRequest) => request.ID)

/** How long an answer is kept: a register that died with a sale in doubt may come back weeks later. */
const keptFor = 8 * 7 * 24 * 60 * 60 * 1000

/** A number above those of all requests so far, and below those to come. */
export const nextPost = (venue: Venue): number => venue.next('postagem')

export function reserve(venue: Venue): number {
  const ID = nextPost(venue)
  venue.put(longRequests, { ID, StatusOK: false, Exeption: false, Resposta: '', Hora: Date.now() })
  venue.prune(longRequests, ({ Hora = 0 }) => Hora < Date.now() - keptFor)
  return ID
}

export const longRequest = (venue: Venue, id: number): LongRequest | undefined => venue.get(longRequests, id)

/** Whether a request was reserved and has no answer yet. */
export function waits(venue: Venue, id: number): boolean {
  const request = longRequest(venue, id)
  return !!request && !request.StatusOK && !request.Exeption
}

export function answer(venue: Venue, ID: number, Resposta: string, failed = false): void {
  venue.put(longRequests, { ID, StatusOK: !failed, Exeption: failed, Resposta, Hora: Date.now() })
}
