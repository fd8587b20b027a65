// A scanner types like a keyboard, but faster than any hand. What it has read may mean something else than the same text
// typed: a hand knows products by their codes, a scanner reads what is printed on goods, cards and badges.

/** No hand is as fast as this from key to key, and no scanner as slow on average. */
export const scannerPause = 50
/** Once it has begun, a scanner may stumble. */
export const stumble = 250
/** A code that is there again within this time was read twice. Nobody passes a card on purpose so fast. */
const secondReading = 500

/** Whether so many characters, and the Enter behind them, came from a scanner. One alone may be a quick hand's. */
export const isScan = (characters: number, time: number): boolean =>
  characters > 1 && time < characters * scannerPause

/** What is being typed, and when its first and its last key were pressed. */
let entry = { text: '', since: 0, last: 0 }
interface Read {
  text: string
  at: number
  /** The dialog that it was read in: a question for the same number is another matter. */
  dialog?: Element | null
  again: boolean
  /** Until the next key or touch. */
  fresh: boolean
}
const nothing: Read = { text: '', at: Number.NEGATIVE_INFINITY, again: false, fresh: false }
/** What was read last. */
let read = nothing

/** Takes note of a key that has reached a form. */
export function follow({ key, target, timeStamp: at, repeat, ctrlKey, altKey }: KeyboardEvent): void {
  const { text, since, last } = entry
  read = { ...read, fresh: false }
  if (key === 'Enter' && isScan(text.length, at - since)) {
    const dialog = target instanceof Element ? target.closest('dialog') : null
    const again = text === read.text && at < read.at + secondReading && dialog === read.dialog
    read = { text, at, dialog, again, fresh: true }
  }
  if (key === 'Shift') return
  const types = key.length === 1 && !ctrlKey && !altKey && !repeat
  // Whoever has done something else since means the same number once more.
  if (!types && key !== 'Enter') read = nothing
  const goesOn = text && at < last + stumble
  entry = { text: types ? (goesOn ? text : '') + key : '', since: goesOn ? since : at, last: at }
}

/** A touch came in between: what is in the field now is a hand's. */
export function forgetScan(): void {
  read = nothing
}

/** Whether the last key was one of a code that is being read. None of its signs is a command. */
export const isScanning = (): boolean => isScan(entry.text.length - 1, entry.last - entry.since)

const inCapitals = (texto: string): string => texto.trim().toUpperCase()

/** No number on goods, cards and badges is longer. */
const longest = 15

/**
 * Whether a text that was just entered was read by a scanner. Half a word may have been left before it, or half of another
 * code; fewer digits are its own, from before it stumbled.
 */
export function wasScanned(texto: string): boolean {
  const [all, code] = [inCapitals(texto), inCapitals(read.text)]
  if (!read.fresh || !all.endsWith(code)) return false
  return all === code || !/\d$/.test(all.slice(0, -code.length)) || all.length > longest
}

/** When a text was entered that arrives now: what is scanned may have waited for the screen. */
export const enteredAt = (texto: string): number => (wasScanned(texto) ? read.at : performance.now())

/** A text as the scanner has read it. The field may hold it in capitals, in which a link means nothing. */
export const asScanned = (texto: string): string => (wasScanned(texto) ? read.text.trim() : texto)

/** Whether it has read the same a moment before: only goods are there twice. */
export const wasScannedTwice = (texto: string): boolean => wasScanned(texto) && read.again
