import type { Parameters } from './server/parameters'
import type { Kind, Venue } from './store'

/** A service that gives all records of a kind, as they are kept. */
export const listOf =
  <T>(kind: Kind<T>) =>
  (_p: Parameters, venue: Venue): string =>
    JSON.stringify(venue.find(kind))
