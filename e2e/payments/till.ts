// A cashier who takes cards and Pix, and the customer who pays them.

import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { cardCharges, showCard } from '../../venue/books/card-charges'
import { payments } from '../../venue/books/cash'
import { endPix, pixCharges } from '../../venue/books/pix'
import type { RunningVenue } from '../../venue/server/server'
import { answer, dialog, press } from '../support/hands'
import { openVenue } from '../support/harness'
import { identify, startSelling } from '../support/selling'

export class Till {
  private constructor(
    readonly venue: RunningVenue,
    readonly page: Page,
  ) {}

  static async open(prepare?: (venue: RunningVenue) => void): Promise<Till> {
    const venue = await openVenue({ demo: 'integrados' })
    prepare?.(venue)
    return new Till(venue, await startSelling({ venue }))
  }

  async presses(...names: (string | RegExp)[]): Promise<void> {
    for (const name of names) await press(this.page.getByRole('button', { name, exact: true }).last())
  }

  sees = (text: string | RegExp) => this.page.getByText(text).locator('visible=true').first().waitFor()
  dialog = (name: string) => dialog(this.page, name)
  closed = (name: string) => this.dialog(name).waitFor({ state: 'hidden' })

  answers = (text: string | RegExp, option: string) => answer(this.page, text, option)

  /** Sells a beer of 16,90, and begins to take it in a form. */
  async sells(form?: string): Promise<void> {
    await this.presses(/^Chope IPA/, 'Receber')
    await this.dialog('Pagamento').waitFor()
    if (form) await this.presses(form)
  }

  async finishes(): Promise<void> {
    await this.presses('Finalizar')
    await this.closed('Pagamento')
  }

  /** The page dies, and the cashier logs in again. */
  async restarts(): Promise<void> {
    await this.page.reload()
    await identify(this.page)
  }

  /** The payments on the screen. */
  rows = () => this.page.locator('#lblPagamentoSelecionado .payment strong').allTextContents()
  lists = (...rows: string[]) => expect.poll(this.rows).toEqual(rows)

  /** The customer shows a card of a brand, or none, to the reader that asks for one. */
  async showsCard(brand = 'VISA', stripe = false): Promise<void> {
    const waiting = () => this.venue.records.find(cardCharges, { Situacao: 'aguardando' })
    await expect.poll(waiting).toHaveLength(1)
    showCard(this.venue.records, waiting()[0]!.NSU, brand, stripe)
  }

  /** The customer does something with the code on the screen. */
  async endsPix(how: 'paga' | 'expirada' = 'paga'): Promise<void> {
    await this.dialog('Pix').waitFor()
    endPix(this.venue.records, this.venue.records.find(pixCharges).at(-1)!.preferenceId, how)
  }

  /** Lets the time run, where the clock is the test's, until something shows. */
  async waitsFor(text: string | RegExp): Promise<void> {
    const shown = this.page.getByText(text).locator('visible=true').first()
    await expect
      .poll(() => this.page.clock.fastForward(4000).then(() => shown.isVisible()), {
        interval: 200,
        timeout: 30_000,
      })
      .toBe(true)
  }

  /** The server does the work of a service, and its answer doesn't come in time. */
  async losesAnswer(service: string, act: () => Promise<unknown>, time: number): Promise<void> {
    const { switches } = this.venue
    const before = switches.calls(service).length
    switches.next(service, 'lose')
    await act()
    await expect.poll(() => switches.calls(service).length).toBeGreaterThan(before)
    await this.page.clock.fastForward(time)
  }

  /** Takes a payment off the list, and says yes to the question about it. */
  async removes(name: string, question: string): Promise<void> {
    await this.presses(new RegExp(`^Excluir ${name}`))
    await this.answers(question, 'Sim')
  }

  pixes = () => this.venue.records.find(pixCharges).map(({ Situacao }) => Situacao)

  /** How the card network sees its charges, and which payments the venue has recorded. */
  cards = () => this.venue.records.find(cardCharges).map(({ Situacao }) => Situacao)
  recorded = () => this.venue.records.find(payments)
}
