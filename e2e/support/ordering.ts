// Putting an order together, and what the venue makes of it.
import type { FrameLocator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { formataValor } from '../../src/core/money'
import { amountOf, items } from '../../venue/books/items'
import type { RunningVenue } from '../../venue/server/server'

type App = Page | FrameLocator

/** Runs in the browser. What lies below a dialog takes no focus. */
const focusFirst = (buttons: HTMLElement[]): boolean =>
  buttons.some((button) => {
    button.focus()
    return document.activeElement === button
  })

/** Presses buttons of the form on top, one after the other. No key is taken for a double tap. */
export async function presses(app: App, ...names: (string | RegExp)[]): Promise<void> {
  for (const name of names) {
    const buttons = app.getByRole('button', { name, exact: true })
    await app.locator('#frmBloqueio').waitFor({ state: 'detached' })
    await expect
      .poll(() => buttons.evaluateAll(focusFirst), { message: `${name}`, timeout: 30_000 })
      .toBe(true)
    await buttons.page().keyboard.press('Enter')
  }
}

/** Types into the field that asks for something, and confirms it. */
export async function enters(app: App, question: string, text: string): Promise<void> {
  const field = app.locator(`[placeholder="${question}"]:visible`).last()
  await field.waitFor()
  await app.locator('#frmBloqueio').waitFor({ state: 'detached' })
  await field.fill(text)
  await field.press('Enter')
}

/** Quantity, name and amount of what the venue holds of a table or card. */
export const booked = ({ records }: RunningVenue, Mesa: number): string[] =>
  records.find(items, { Mesa }).map((item) => `${item.Qtde} ${item.Nome} ${formataValor(amountOf(item))}`)
