// Lists of records: read from texts, searched and sorted.

const positionsOfLists = new WeakMap<object, Map<string, Map<string, number>>>()

/**
 * The positions of a list's records by one of their fields, for lookups on every touch. It is built at the first
 * use of a list, so it serves lists that are replaced as a whole, like the downloaded ones.
 */
export function positionsBy<T extends object>(
  list: readonly T[],
  field: keyof T & string,
): ReadonlyMap<string, number> {
  let positions = positionsOfLists.get(list)?.get(field)
  if (!positions) {
    const fields = positionsOfLists.get(list) ?? new Map<string, Map<string, number>>()
    positionsOfLists.set(list, fields)
    positions = new Map()
    // From the end, so that the first of several equal ones stays.
    for (let index = list.length - 1; index >= 0; index--) positions.set(String(list[index]![field]), index)
    fields.set(field, positions)
  }
  return positions
}

/** The records of a list that share a key, in the list's order: `groupsOf(levels, (level) => level.IDCombo)(7)`. */
export function groupsOf<T>(
  list: readonly T[],
  keyOf: (record: T) => string | number,
): (key: string | number) => readonly T[] {
  const groups = new Map<string, T[]>()
  for (const record of list) {
    const key = String(keyOf(record))
    if (!groups.get(key)?.push(record)) groups.set(key, [record])
  }
  return (key) => groups.get(String(key)) ?? []
}

/** Sorts a list in place: `int` by whole numbers, any other kind by texts without regard to case. */
export function sortJson<T extends object>(
  list: T[],
  field: keyof T & string,
  kind: string,
  ascending: boolean,
): void {
  const key = (record: T): number | string =>
    kind === 'int' ? Number.parseInt(String(record[field]), 10) : String(record[field] ?? '').toLowerCase()
  const keys = new Map(list.map((record) => [record, key(record)]))
  const direction = ascending ? 1 : -1
  list.sort((first, second) => {
    const [a, b] = [keys.get(first)!, keys.get(second)!]
    return a < b ? -direction : a > b ? direction : 0
  })
}
