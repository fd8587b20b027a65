// Amounts and quantities. Everything that is rounded is rounded by `roundedWhole`, and nowhere else.

/** A number, or a text with a decimal point as records hold it; a comma in it is a thousands mark. */
export type Amount = number | string

const numberOf = (value: Amount): number =>
  typeof value === 'number' ? value : Number(value.replaceAll(',', ''))

// An amount such as 1.005 is stored a little below or above what it says, and sums of amounts drift a little
// further. This share of an amount is far more than that error and far less than anything a sale can hold.
const drift = 1e-14

/** The amount in units of its last decimal, rounded half up: 1.005 with two decimals is 101. */
function roundedWhole(value: number, decimals: number): number {
  const scaled = value * 10 ** decimals
  return Math.round(scaled + Math.abs(scaled) * drift)
}

/** An amount rounded half up at the decimals asked for. */
export const fomataValorNumerico = (value: Amount, decimals = 2): number =>
  roundedWhole(numberOf(value), decimals) / 10 ** decimals

/** An amount in whole cents, as card devices take it: 19.99 is 1999. */
export const emCentavos = (value: Amount): number => roundedWhole(numberOf(value), 2)

/** An amount cut, not rounded, after the decimals asked for. One decimal more is rounded first: 4.9996 is 5. */
const truncated = (value: Amount, decimals: number): number =>
  Math.trunc(roundedWhole(numberOf(value), decimals + 1) / 10) / 10 ** decimals

/** An amount as text with a decimal point, as requests carry it. */
export function formatanumero(value: Amount, decimals = 2, truncate: number | boolean = 0): string {
  const amount = truncate ? truncated(value, decimals) : fomataValorNumerico(value, decimals)
  return amount.toFixed(decimals)
}

/** An amount as people read it: 1234,50. Quantities take three decimals. */
export const formataValor = (value: Amount, truncate: number | boolean = 0, decimals = 2): string =>
  formatanumero(value, decimals, truncate).replace('.', ',')

/** Quantity times price. The quantity counts to four decimals, and the product is rounded once. */
export const MultiplicaValorNumerico = (quantity: Amount, price: Amount, decimals = 2): number =>
  fomataValorNumerico(fomataValorNumerico(quantity, 4) * numberOf(price), decimals)

/** What records, or amounts, add up to. It isn't rounded: a sum of shares is rounded once, by whoever shows or keeps it. */
export function sumOf(amounts: readonly number[]): number
export function sumOf<T>(records: readonly T[], amountOf: (record: T) => number): number
export function sumOf<T>(records: readonly T[], amountOf: (record: T) => number = Number): number {
  return records.reduce((sum, record) => sum + amountOf(record), 0)
}

/** The decimal number that a text begins with. A letter ends it: 1e5 is 1. */
const leading = (text: string): number =>
  Number(/^\s*([+-]?(?:\d+\.?\d*|\.\d+))/.exec(text)?.[1] ?? Number.NaN)

/** The number at the start of a text that is written either way: 12,5 or 12.5 or 1,234.56. */
export function cdbl2(value: Amount): number {
  if (typeof value === 'number') return value
  return leading(value.includes('.') ? value.replaceAll(',', '') : value.replaceAll(',', '.'))
}

/** The number that a user typed. Nothing typed is zero, and what isn't a number stays not-a-number. */
export function converteNumero(value: Amount | null | undefined): number {
  if (typeof value === 'number') return value
  return value ? leading(value.replaceAll(',', '.')) : 0
}
