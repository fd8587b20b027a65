// A cashier who takes cards and Pix, and the customer who pays them.

import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { payments } from '../../venue/books/cash'
import { cardCharges, showCard } from '../../venue/books/payments/card-charges'
import { endPix, pixCharges } from '../../venue/books/payments/pix'
import type { RunningVenue } from '../../venue/server/server'
import { answer, touch } from './hands'
import { openVenue } from './harness'
import { comes, dialog } from './screen'
import { identify, startSelling } from './selling'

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

  closed = (name: string) => dialog(this.page, name).waitFor({ state: 'hidden' })

  /** Sells a beer of 16,90, and begins to take it in a form. */
  async sells(form?: string): Promise<void> {
    await touch(this.page, /^Chope IPA/, 'Receber')
    await dialog(this.page, 'Pagamento').waitFor()
    if (form) await touch(this.page, form)
  }

  async finishes(): Promise<void> {
    await touch(this.page, 'Finalizar')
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
    await dialog(this.page, 'Pix').waitFor()
    endPix(this.venue.records, this.venue.records.find(pixCharges).at(-1)!.preferenceId, how)
  }

  /** Lets the time run, where the clock is the test's, until something shows. */
  waitsFor = (text: string | RegExp) =>
    comes(this.page.getByText(text).filter({ visible: true }).first(), 4000)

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
    await touch(this.page, new RegExp(`^Excluir ${name}`))
    await answer(this.page, question, 'Sim')
  }

  pixes = () => this.venue.records.find(pixCharges).map(({ Situacao }) => Situacao)

  /** How the card network sees its charges, and which payments the venue has recorded. */
  cards = () => this.venue.records.find(cardCharges).map(({ Situacao }) => Situacao)
  recorded = () => this.venue.records.find(payments)
}
