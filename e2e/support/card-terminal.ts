// A card terminal on the venue's device page, the cashier who charges with it, and the customer in front of it.
import type { FrameLocator, Page } from 'playwright-core'
import { formataValor } from '../../src/core/money'
import { numberOf } from '../../src/device/models'
import { payments } from '../../venue/books/cash'
import { contractFor } from '../../venue/demo/acquirers'
import { changeTerminal } from '../../venue/demo/settings'
import { models } from '../../venue/devices/page/models'
import type { Charge } from '../../venue/devices/page/reader'
import type { RunningVenue } from '../../venue/server/server'
import type { Standing } from './acquirers'
import { fillIn, onceSent, touch } from './hands'
import { openDevice, registered } from './harness'
import { hurry } from './records'
import type { Screen } from './screen'
import { openCash } from './selling'

interface CardTerminal {
  page: Page
  app: FrameLocator
  errors: string[]
}

interface Choice {
  /** The stand-in's name in the address. */
  modelo: string
  terminal: number
  size?: { width: number; height: number }
}

/** A registered terminal, switched on. Its time runs three times as fast. */
export async function openCardTerminal(
  venue: RunningVenue,
  { modelo, terminal, size = { width: 1680, height: 800 } }: Choice,
): Promise<CardTerminal> {
  const { printer } = models.find(({ id }) => id === modelo)!
  changeTerminal(venue.records, terminal, { POSImpressora: numberOf(printer), POSPlugin: 1, WidgetIfood: 0 })
  contractFor(venue.records, printer)
  openCash(venue, terminal)
  const { page, context, errors } = await openDevice(
    venue,
    size,
    registered(venue, terminal),
    'imagens/icon.svg',
  )
  await context.addInitScript(hurry, 3)
  await page.goto(`${venue.url}aparelho/?modelo=${modelo}&tela=inteira`)
  return { page, errors, app: page.frameLocator('[title=KivPDV]') }
}

/** Sells snacks, and a token that has a ticket printed, at the counter, and opens its payment. */
export async function opensPayment(screen: Screen): Promise<void> {
  for (const [code, name] of [
    ['608', 'Coxinha'],
    ['1204', 'Ficha'],
  ]) {
    await fillIn(screen, 'Procurar produto', code!)
    await screen.getByRole('button', { name: `Editar ${name}` }).waitFor()
  }
  await touch(screen, 'Receber')
  await screen.getByRole('dialog', { name: 'Pagamento', exact: true }).waitFor()
}

/** Opens an order, once its records have reached the venue. */
export async function opensOrder(screen: Screen, order = 1): Promise<void> {
  await onceSent(screen, () => touch(screen, /^menu$/i, 'Cupons'), 'Pedidos')
  await touch(screen, `Abrir pedido ${order}`)
}

/** Has an amount charged in a form; what is missing, unless said. */
export async function charges(screen: Screen, form: string, amount = ''): Promise<void> {
  await touch(screen, ...amount, form)
}

export const customer = (page: Page, choice: string): Promise<void> =>
  page.getByRole('region', { name: 'Cliente', exact: true }).getByRole('button', { name: choice }).click()

/** The rows of the payment screen. */
export const listed = (screen: Screen): Promise<string[]> =>
  screen.locator('#lblPagamentoSelecionado .payment').allInnerTexts()

/** What the acquirer has charged and given back, the oldest first: "100001 19,99 Estornada". */
export async function statement(page: Page): Promise<string[]> {
  const rows = await page.locator('[aria-label="Extrato da adquirente"] tbody tr').all()
  const cells = await Promise.all(rows.map((row) => row.locator('td').allTextContents()))
  return cells.map((row) => row.join(' ')).reverse()
}

/** What its acquirer has charged and not given back. */
export async function standingOn(page: Page, modelo: string): Promise<Standing[]> {
  const books = `aparelho.${modelo}`
  const text = await page.evaluate((books) => localStorage.getItem(books), books)
  const charges: Charge[] = JSON.parse(text ?? '[]')
  function giveBack(charge: Charge): Promise<void> {
    charge.refunded = true
    const kept = [books, JSON.stringify(charges)] as const
    return page.evaluate(([books, text]) => localStorage.setItem(books, text), kept)
  }
  return charges
    .filter(({ refunded }) => !refunded)
    .map((charge) => ({ NSU: charge.nsu, Valor: charge.cents / 100, giveBack: () => giveBack(charge) }))
}

/** The card payments in the venue's books, in the words of the acquirer's statement. */
export const recorded = ({ records }: RunningVenue): string[] =>
  records
    .find(payments)
    .filter(({ TEFNSU }) => TEFNSU)
    .map(({ TEFNSU, Valor }) => `${TEFNSU} ${formataValor(Number(Valor))} Aprovada`)
