// The device's key-value storage: texts that survive a restart. Records on their way to the server have a store of
// their own; this one holds settings and the small state of the terminal.

export const stored = (key: string): string | null => localStorage.getItem(key)

/** Keeps a text. A storage that is full or shut is an error for the user, who must not trust what wasn't kept. */
export function store(key: string, text: string | number | boolean): void {
  try {
    localStorage.setItem(key, String(text))
  } catch (error) {
    throw new Error(`O armazenamento deste aparelho está cheio ou bloqueado (${key})`, { cause: error })
  }
}

export const forget = (key: string): void => localStorage.removeItem(key)
