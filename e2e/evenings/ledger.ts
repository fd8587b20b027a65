// What guests handed over and ordered, as the people saw it who served them. It is kept apart from everything that the
// venue knows.
import { formataValor, sumOf } from '../../src/core/money'

interface Named {
  Nome: string
}

const isCalled =
  (shown: string) =>
  ({ Nome }: Named): boolean =>
    Nome.toLowerCase() === shown.toLowerCase()

export const cents = (amount: string): number => Number(amount.replace(/\D/g, ''))

export class Ledger {
  /** What each till took in each form, in cents. */
  readonly taken = new Map<string, Map<string, number>>()
  /** Everything that was ordered, and what of it nobody wanted any more. */
  readonly ordered: string[] = []
  /** What was ordered, behind the table that somebody wanted it at. */
  readonly tickets: string[] = []

  readonly cancelled: string[] = []
  /** What guests took themselves. */
  readonly weighed: string[] = []
  /** How many paid with a voucher. */
  vouchers = 0

  takes(till: string, form: string, amount: string, sign = 1): void {
    const forms = this.taken.get(till) ?? new Map<string, number>()
    this.taken.set(till, forms)
    forms.set(form, (forms.get(form) ?? 0) + sign * cents(amount))
  }

  orders(products: readonly string[], table = 0): void {
    this.ordered.push(...products)
    this.tickets.push(...products.map((name) => `${table} ${name}`))
  }

  /** Somebody didn't want it any more. */
  cancels(name: string): void {
    this.cancelled.push(name)
  }

  /** What a till has to hand in of each form. The screen writes their names in its own way. */
  figures(till: string, forms: readonly Named[]): Record<string, string> {
    const sums = new Map<string, number>()
    for (const [shown, amount] of this.taken.get(till) ?? []) {
      // Who signs stands there in place of the form.
      const { Nome } = forms.find(isCalled(shown)) ?? { Nome: 'Conta assinada' }
      sums.set(Nome, (sums.get(Nome) ?? 0) + amount)
    }
    return Object.fromEntries(
      [...sums].filter(([, amount]) => amount).map(([form, amount]) => [form, formataValor(amount / 100)]),
    )
  }

  /** What somebody has signed for, at whichever till. */
  signed(Nome: string): number {
    const amounts = [...this.taken.values()].flatMap((forms) => [...forms])
    return sumOf(amounts, ([shown, amount]) => (isCalled(shown)({ Nome }) ? amount : 0)) / 100
  }
}
