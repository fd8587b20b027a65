import { Person } from './person'
import type { Sight } from './sight'

/** What is in the order and was not sent yet. */
const unsent = ({ buttons }: Sight): string[] =>
  buttons.flatMap((name) => /^Editar (.+)/.exec(name)?.[1] ?? [])

const forms = ['Dinheiro', 'Dinheiro', 'Cartão de débito', 'TEF crédito']

/** A cashier at a register with a keyboard. */
export class Till extends Person {
  protected override readonly answers: [RegExp, string][] = [
    [/Cancelar Operação Atual/, 'Sim'],
    [/Inserir pagamento parcial/, 'Sim'],
    [/repique/i, 'Não'],
  ]

  async sellsAtCounter(wanted: readonly string[]): Promise<void> {
    await this.paying(`sells ${wanted} at the counter`, '1:0', (sight) => {
      if (!sight.place.startsWith('1:')) return this.types('F9')
      return this.enters(sight, wanted) ?? this.types('F5')
    })
    this.ledger.orders(wanted)
  }

  async orders(table: number, wanted: readonly string[]): Promise<void> {
    let sent = false
    await this.until(
      `takes ${wanted} to table ${table}`,
      ({ dialog, place }) => sent && !dialog && place === '3:0',
      (sight) => {
        const before = this.opens(sight, table) ?? this.enters(sight, wanted)
        if (before) return before
        sent = true
        return this.touches('Enviar')
      },
    )
    this.ledger.orders(wanted)
  }

  /** Takes what a table owes, if it owes anything. */
  async isPaid(table: number): Promise<void> {
    let owes = true
    await this.paying(
      `takes the money of table ${table}`,
      '3:0',
      (sight) => {
        const opening = this.opens(sight, table)
        if (opening) return opening
        owes = sight.buttons.includes('Receber')
        return owes ? this.types('F5') : this.touches('Sair')
      },
      () => !owes,
    )
  }

  /** Somebody leaves before his table does, and pays a part of its bill. */
  async takesPart(table: number, amount: string): Promise<void> {
    let asked = false
    let owes = true
    await this.until(
      `takes ${amount} of table ${table}`,
      ({ dialog, place, payments }) =>
        dialog ? asked && payments.every(({ part }) => part) : !owes && place === '3:0',
      (sight) => {
        if (sight.dialog === 'Pagamento') {
          const listed = sight.payments.some(({ part }) => !part)
          if (listed) asked = true
          return listed ? this.types('F6') : this.takesCash(sight, amount)
        }
        owes = sight.buttons.includes('Receber')
        return this.opens(sight, table) ?? (owes ? this.types('F5') : this.touches('Sair'))
      },
    )
    if (asked) this.ledger.takes(this.name, 'Dinheiro', amount)
    await this.until(
      `leaves table ${table}`,
      ({ dialog, place }) => !dialog && place === '3:0',
      ({ dialog }) => (dialog ? this.types('Escape') : this.touches('Sair')),
    )
  }

  private async takesCash({ asks }: Sight, amount: string): Promise<void> {
    if (asks === 'Valor') await this.types(amount)
    await this.touches(/^Dinheiro/)
  }

  /** Leaves for the payment by `before`, and takes the money there until the sale has gone. */
  private async paying(
    what: string,
    after: string,
    before: (sight: Sight) => Promise<unknown>,
    nothingToPay = () => false,
  ): Promise<void> {
    let counts: (() => void) | undefined
    await this.until(
      what,
      (sight) =>
        !sight.dialog && sight.place === after && !unsent(sight).length && (!!counts || nothingToPay()),
      (sight) => {
        if (sight.dialog !== 'Pagamento') return sight.dialog ? this.types('Escape') : before(sight)
        if (sight.missing) return this.takesSomething(sight)
        counts = () => this.counts(sight)
        return this.touches(/^Finalizar/)
      },
    )
    counts?.()
  }

  /** Some hand over a large note, others a card. */
  private async takesSomething({ asks }: Sight): Promise<void> {
    const form = this.dice.oneOf(forms)
    if (form === 'Dinheiro' && asks === 'Valor' && this.dice.hits(50))
      await this.types(this.dice.oneOf([20, 100, 200]))
    await this.touches(new RegExp(`^${form}`))
  }

  /** What was handed over, as the screen showed it when the sale was finished. */
  private counts({ payments, change }: Sight): void {
    for (const { form, amount, part } of payments) if (!part) this.ledger.takes(this.name, form, amount)
    if (change) this.ledger.takes(this.name, 'Dinheiro', change, -1)
  }

  /** What leads to a table. Nothing once it is open. */
  private opens({ dialog, place, asks }: Sight, table: number): Promise<void> | undefined {
    if (dialog) return this.types('Escape')
    if (place === `3:${table}`) return undefined
    if (place === '3:0' && asks === 'Mesa') return this.types(table, 'Enter')
    return place.startsWith('3:') && place !== '3:0' ? this.touches('Sair') : this.types('F11')
  }

  /** Enters what is missing in the order. Nothing when all of it is there. */
  private enters(sight: Sight, wanted: readonly string[]): Promise<void> | undefined {
    const missing = wanted.find((name) => !unsent(sight).includes(name))
    if (missing === undefined) return undefined
    return this.dice.hits(3) ? this.losesPower() : this.types(this.menu[missing]!.IDExterno, 'Enter')
  }
}
