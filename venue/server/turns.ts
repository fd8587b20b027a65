// A long list is made in turns with the requests of others, which would else wait until it is there.
import { setImmediate as others } from 'node:timers/promises'
import type { Later } from './server'

/** The rows of many records, as the pieces of one JSON list. Each page of records is read and told in one turn. */
export const inTurns =
  <T>(pages: Iterable<readonly T[]>, rowsOf: (record: T) => readonly object[]): Later =>
  async () => {
    const pieces = ['[']
    for (const page of pages) {
      const rows = page.flatMap(rowsOf).map((row) => JSON.stringify(row))
      if (rows.length) pieces.push((pieces.length > 1 ? ',' : '') + rows.join())
      await others()
    }
    return [...pieces, ']']
  }
