// What guests handed over and ordered, as the people saw it who served them. It is kept apart from everything that the
// venue knows.
import { formataValor } from '../../src/core/money'

const cents = (amount: string): number => Number(amount.replace(/\D/g, ''))

export class Ledger {
  /** What each till took in each form, in cents. */
  readonly taken = new Map<string, Map<string, number>>()
  /** Everything that was ordered, and what of it nobody wanted any more. */
  readonly ordered: string[] = []

  readonly cancelled: string[] = []

  takes(till: string, form: string, amount: string, sign = 1): void {
    const forms = this.taken.get(till) ?? new Map<string, number>()
    this.taken.set(till, forms)
    forms.set(form, (forms.get(form) ?? 0) + sign * cents(amount))
  }

  orders(products: readonly string[]): void {
    this.ordered.push(...products)
  }

  /** Somebody didn't want it any more. */
  cancels(name: string): void {
    this.cancelled.push(name)
  }

  /** What a till has to hand in of each form. The screen writes their names in its own way. */
  figures(till: string, forms: readonly { Nome: string }[]): Record<string, string> {
    const named = (shown: string) =>
      forms.find(({ Nome }) => Nome.toLowerCase() === shown.toLowerCase())?.Nome ?? shown
    return Object.fromEntries(
      [...(this.taken.get(till) ?? [])]
        .filter(([, amount]) => amount)
        .map(([form, amount]) => [named(form), formataValor(amount / 100)]),
    )
  }
}
