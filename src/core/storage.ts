// The device's key-value storage: texts that survive a restart. Records on their way to the server have a store of
// their own; this one holds settings and the small state of the terminal.

export const stored = (key: string): string | null => localStorage.getItem(key)

/** The whole number that a kept text begins with; `otherwise` when it begins with none. */
export function storedNumber(key: string, otherwise = 0): number {
  const value = Number.parseInt(stored(key) ?? '', 10)
  return Number.isNaN(value) ? otherwise : value
}

/** Keeps a text. A storage that is full or shut is an error for the user, who must not trust what wasn't kept. */
export function store(key: string, text: string | number | boolean): void {
  try {
    localStorage.setItem(key, String(text))
  } catch (error) {
    throw new Error(`O armazenamento deste aparelho está cheio ou bloqueado (${key})`, { cause: error })
  }
}

const forget = (key: string): void => localStorage.removeItem(key)

/**
 * The list or record that the device kept as a text; an empty list when there is nothing. A text that can't be read, after
 * a battery died or somebody edited it, is put aside: the terminal starts all the same and nothing of it is lost.
 */
export function restored<T = unknown[]>(key: string): T {
  const text = stored(key)
  try {
    return (text?.trim() ? JSON.parse(text) : null) ?? ([] as T)
  } catch (error) {
    console.error(`${key}:`, error)
    store(`${key}.danificado`, text!)
    forget(key)
    return [] as T
  }
}
