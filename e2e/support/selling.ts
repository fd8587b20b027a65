// The way to the sales screen, and the steps of every sale.
import type { Page } from 'playwright-core'
import { expect, vi } from 'vitest'
import { openSession } from '../../venue/books/cash'
import { changeTerminal } from '../../venue/demo/settings'
import type { RunningVenue } from '../../venue/server/server'
import { enter, operator, touch } from './hands'
import { cashier, openDevice, openVenue, registered } from './harness'
import { dialog, free, patience, type Screen } from './screen'

export interface Place {
  size?: typeof cashier
  terminal?: number
  venue?: RunningVenue
  /** What lies in the drawer already. */
  change?: number
}

export function openCash({ records }: RunningVenue, IDCaixa = 1, Troco = 0): void {
  openSession(records, String(IDCaixa), { IDCaixa, Troco, Periodo: '1', Operador: 1, OperadorNome: '' })
}

/** A device on the login screen, with the cash open. */
export async function switchOn({ size = cashier, terminal = 1, venue, change }: Place = {}): Promise<Page> {
  const place = venue ?? (await openVenue())
  openCash(place, terminal, change)
  changeTerminal(place.records, 8, { Balcao: 1 })
  const { page, errors } = await openDevice(place, size, registered(place, terminal))
  page.on('close', () => expect(errors).toEqual([]))
  await ready(page)
  return page
}

/** A device on the sales screen, with the cash open. */
export async function startSelling(place?: Place): Promise<Page> {
  const page = await switchOn(place)
  await logIn(page)
  return page
}

/** The login screen shows, and everything that it asked the venue for has come. */
export async function ready(app: Screen): Promise<void> {
  await app.getByRole('button', { name: 'Vendas' }).waitFor()
  await app.getByRole('progressbar').waitFor({ state: 'detached' })
}

/** Logs the manager in, who goes on selling. */
export async function logIn(app: Screen): Promise<void> {
  await identify(app)
  await app.getByRole('region', { name: /^(Cardápio|Teclado)$/ }).waitFor()
  await free(app)
}

/** Says who is going to work: the manager. */
export async function identify(app: Screen): Promise<void> {
  await ready(app)
  await touch(app, 'Vendas')
  await operator(app)
}

/** Quantity, name and amount of each line of the cart. */
export const lines = (page: Page): Promise<string[]> =>
  page
    .locator('.cart:visible .item')
    .evaluateAll((items) =>
      items.map((item) =>
        ['.quantity', 'strong', '.amount'].map((part) => item.querySelector(part)!.textContent).join(' '),
      ),
    )

export const total = (page: Page): Promise<string | null> => page.locator('.due dd:visible').textContent()

export const inService = (page: Page): Promise<string | null> =>
  page.evaluate(() => localStorage.getItem('MesaAtual'))

/** Opens a table or a card by its number. */
export async function serves(page: Page, number: number, place = 'Mesa'): Promise<void> {
  await enter(page, place, number)
  await vi.waitFor(async () => expect(await inService(page)).toBe(String(number)), patience)
  await free(page)
}

/** The sale is over, and the screen is free for the next one. */
export async function saleIsOver(page: Page): Promise<void> {
  await dialog(page, 'Pagamento').waitFor({ state: 'hidden' })
  await free(page)
}

/** Hands over cash on the payment screen, and finishes the sale. */
export async function paysCash(page: Page, amount: string): Promise<void> {
  await enter(page, 'Valor', amount)
  await enter(page, 'Codigo', 1)
  await touch(page, /^Finalizar/)
  await saleIsOver(page)
}
