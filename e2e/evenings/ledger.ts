// What guests handed over and ordered, as the people saw it who served them. It is kept apart from everything that the
// venue knows.
import { formataValor } from '../../src/core/money'

const cents = (amount: string): number => Number(amount.replace(/\D/g, ''))

export class Ledger {
  /** What each till took in each form, in cents. */
  readonly taken = new Map<string, Map<string, number>>()
  /** How often each product was ordered. */
  readonly ordered = new Map<string, number>()

  takes(till: string, form: string, amount: string, sign = 1): void {
    const forms = this.taken.get(till) ?? new Map<string, number>()
    this.taken.set(till, forms)
    forms.set(form, (forms.get(form) ?? 0) + sign * cents(amount))
  }

  orders(products: readonly string[]): void {
    for (const name of products) this.ordered.set(name, (this.ordered.get(name) ?? 0) + 1)
  }

  /** What a till has to hand in of each form. The screen writes their names in its own way. */
  figures(till: string, forms: readonly { Nome: string }[]): Record<string, string> {
    const named = (shown: string) =>
      forms.find(({ Nome }) => Nome.toLowerCase() === shown.toLowerCase())?.Nome ?? shown
    return Object.fromEntries(
      [...(this.taken.get(till) ?? [])].map(([form, amount]) => [named(form), formataValor(amount / 100)]),
    )
  }
}
