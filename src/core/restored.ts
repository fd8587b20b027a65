// Lists and records that the device kept as texts. One of them may be damaged: by a battery that died, or by hand.
import { iniciaJSON } from './lists'
import { forget, store, stored } from './storage'

/**
 * What the device kept under a key; an empty list when there is nothing. A text that can't be read is put aside, so
 * that the terminal starts all the same and nothing of it is lost.
 */
export function restored<T = unknown[]>(key: string): T {
  const text = stored(key)
  try {
    return iniciaJSON<T>(text)
  } catch (error) {
    console.error(`${key}:`, error)
    store(`${key}.danificado`, text!)
    forget(key)
    return [] as T
  }
}
