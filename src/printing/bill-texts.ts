// What bills say of the service charge and of the guests' stay.
import { derived } from '../core/derived'
import { jsonProdutos } from '../core/downloaded/records'
import { formataValor } from '../core/money'
import { capitalize } from '../core/text'
import { left } from './markup'

/** The name of the service charge. Product 999 of the menu gives it another one. */
export const textoServicoConta = derived(
  () => [jsonProdutos],
  (products) => capitalize(products.find(({ IDExterno }) => Number(IDExterno) === 999)?.Nome ?? 'Servico'),
)

/**
 * An item in the columns of "PRODUTO QTDE PRECO VALOR". No digit of an amount is ever cut: a long one takes the blanks before
 * it.
 */
export function colunasDoItem(Nome: string, Qtde: string | number, Preco: number, Valor: number): string[] {
  const amount = formataValor(Valor).padStart(7)
  const price = formataValor(Preco).padStart(15 - amount.length)
  return [left(Nome, 14), String(Qtde).padStart(23 - price.length - amount.length), price, amount]
}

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
