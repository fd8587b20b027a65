// What bills say of the service charge and of the guests' stay.
import { derived } from '../core/derived'
import { jsonProdutos } from '../core/downloaded/records'
import { capitalize } from '../core/text'

/** The name of the service charge. Product 999 of the menu gives it another one. */
export const textoServicoConta = derived(
  () => [jsonProdutos],
  (products) => capitalize(products.find(({ IDExterno }) => Number(IDExterno) === 999)?.Nome ?? 'Servico'),
)

/** The time between two moments, whichever comes first, in each unit by itself: 90 minutes are 1.5 hours. */
export function timeDiff(
  date1: Date | string | number,
  date2: Date | string | number,
): Record<'milliseconds' | 'seconds' | 'minutes' | 'hours' | 'days' | 'weeks', number> {
  const milliseconds = Math.abs(new Date(date1).getTime() - new Date(date2).getTime())
  const hours = milliseconds / 3_600_000
  return {
    milliseconds,
    seconds: milliseconds / 1000,
    minutes: milliseconds / 60_000,
    hours,
    days: hours / 24,
    weeks: hours / 168,
  }
}
