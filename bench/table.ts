// What a bench found, as one table a file.
import { afterAll } from 'vitest'

interface Row {
  /** What was measured, at which size: `touch to line, 20,000 products`. */
  what: string
  ms: number
  /** What it may take. */
  limit?: number
  /** What the browser takes for the same elements without any logic. */
  floor?: number
}

const rows: Row[] = []
const number = (value: number): string => value.toFixed(value < 10 ? 2 : 0)

afterAll(() => {
  const table = rows.map(({ what, ms, limit, floor }) => ({
    what,
    ms: number(ms),
    limit: limit === undefined ? '' : `${limit}${ms > limit ? ' MISSED' : ''}`,
    'times the floor': floor === undefined ? '' : number(ms / floor),
  }))
  console.table(table)
})

export function measured(row: Row): void {
  rows.push(row)
}

export function median(times: readonly number[]): number {
  return [...times].sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? Number.NaN
}
