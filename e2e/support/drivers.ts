// Orders that drivers take out, and the cashier who receives their money.
import type { Locator, Page } from 'playwright-core'
import { payments } from '../../venue/books/cash'
import { type Progress, progress } from '../../venue/books/delivery/deliveries'
import { type DemoOrder, placeOrder } from '../../venue/demo/deliveries'
import type { RunningVenue } from '../../venue/server/server'
import { picks } from './delivering'
import { answer, touch } from './hands'
import { asked, dialog, free } from './screen'

/** The drivers' IDs. Their codes are 60 and 61. */
export const [zeca, lia] = [10, 11]

export const inCash = (Valor?: number) => ({ IDFormaPagamento: 1, Nome: 'Dinheiro', ...(Valor && { Valor }) })

/** A pizza of 59,90 with a fee of 6,00, to be paid in cash unless said. Its number. */
export const pizza = ({ records }: RunningVenue, more: Partial<DemoOrder> = {}): number =>
  placeOrder(records, { IDCliente: 2, payment: inCash(), ...more })

export const withZeca = { state: { Entregador: zeca, Saida: Date.now() } }

export const stateOf = ({ records }: RunningVenue, ID: number): Progress => records.find(progress, { ID })[0]!

/** The money in the books: each payment's order, form and amount. */
export const money = ({ records }: RunningVenue): unknown[][] =>
  records.find(payments).map(({ IDPedido, Nome, Valor }) => [IDPedido, Nome, Number(Valor)])

export const receiving = (page: Page): Locator => dialog(page, 'Recebimento por entregador')

/** The receiving screen lists so many orders, and is free. */
export async function toReceive(page: Page, count: number): Promise<void> {
  await receiving(page).getByText(`A receber (${count})`).waitFor()
  await free(page)
}

export async function fromMenu(page: Page, entry: string): Promise<void> {
  await asked(page, 'Telefone')
  await touch(page, 'Menu', entry)
}

/** Opens the receiving screen on Zeca's orders. */
export async function settlesWithZeca(page: Page, count: number): Promise<void> {
  await fromMenu(page, 'Rec p/ Entregador')
  await answer(page, 'Selecionar por?', 'Entregador')
  await picks(page, /ZECA/i)
  await toReceive(page, count)
}

export const choosesOrder = (page: Page, ID: number): Promise<void> =>
  receiving(page).locator('[tabulator-field="IDPedido"]').getByText(String(ID), { exact: true }).click()
