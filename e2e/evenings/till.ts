import { Person } from './person'
import type { Sight } from './sight'

/** What is in the order and was not sent yet. */
const unsent = ({ buttons }: Sight): string[] =>
  buttons.flatMap((name) => /^Editar (.+)/.exec(name)?.[1] ?? [])

const forms = ['Dinheiro', 'Dinheiro', 'Cartão de débito', 'Cartão de débito', 'TEF crédito', 'Pix QR Code']

/** No second try changes that. */
const refused = /função de reabertura|Exclua os pagamentos/

type Step = Promise<unknown> | undefined

/** A cashier at a register with a keyboard. */
export class Till extends Person {
  protected override readonly answers: [RegExp, string][] = [
    [/Cancelar Operação Atual/, 'Sim'],
    [/Inserir pagamento parcial/, 'Sim'],
    [/Registrar agora/, 'Sim'],
    [/repique/i, 'Não'],
    [/Imprimir cancelamento/, 'Sim'],
    [/Liberar Saída/, 'Sim'],
    [/Tipo Sangria/, 'Sangria'],
    [/irá utilizar|seguir mesmo assim/, 'Sim'],
  ]
  /** The number that was typed: a table of a group opens under another. */
  private opened = 0
  private marked = ''

  async sellsAtCounter(wanted: readonly string[]): Promise<void> {
    await this.paying(
      `sells ${wanted} at the counter`,
      '1:0',
      ({ place }) => (place.startsWith('1:') ? undefined : this.types('F9')),
      (sight) => this.enters(sight, wanted) ?? this.types('F5'),
    )
    this.ledger.orders(wanted)
  }

  async orders(table: number, wanted: readonly string[]): Promise<void> {
    let sent = false
    await this.until(
      `takes ${wanted} to table ${table}`,
      ({ dialog, place }) => sent && !this.inDoubt && !dialog && place === this.nobody,
      (sight) => {
        const opening = this.opens(sight, table)
        if (opening) return opening
        if (sight.buttons.includes('Reabrir')) return this.touches('Reabrir')
        if (this.inDoubt) sent = !this.isDenied()
        if (sent && !unsent(sight).length) return this.touches('Sair')
        const entering = this.enters(sight, wanted)
        if (entering) return entering
        sent = true
        return this.commits('Enviar')
      },
    )
    this.ledger.orders(wanted)
  }

  /** Takes what a table owes, if it owes anything. */
  async isPaid(table: number): Promise<void> {
    this.told = ''
    let owes = true
    await this.paying(
      `takes the money of table ${table}`,
      this.nobody,
      (sight) => this.opens(sight, table),
      ({ buttons }) => {
        // At a club, whoever had nothing may leave once that is said.
        if (buttons.includes('Liberar')) return this.touches('Liberar')
        owes = buttons.includes('Receber')
        return owes ? this.types('F5') : this.touches('Sair')
      },
      () => !owes || /Liberado|Liberação do cartão/.test(this.told),
    )
  }

  /** Somebody leaves before his table does, and pays a part of its bill. */
  async takesPart(table: number, amount: string): Promise<void> {
    let counts: (() => void) | undefined
    let owes = true
    await this.until(
      `takes ${amount} of table ${table}`,
      ({ dialog, place, payments }) =>
        dialog ? !!counts && payments.every(({ part }) => part) : !owes && place === this.nobody,
      (sight) => {
        if (sight.dialog === 'Pagamento') {
          if (sight.payments.every(({ part }) => part)) return this.takesCash(sight, amount)
          counts = () => this.counts(sight)
          return this.types('F6')
        }
        const opening = this.opens(sight, table)
        if (opening) return opening
        owes = sight.buttons.includes('Receber')
        return owes ? this.types('F5') : this.touches('Sair')
      },
    )
    counts?.()
    await this.leaves(table)
  }

  /** The guests want to know what they owe. Whoever comes next finds the table closed. */
  async printsBill(table: number): Promise<void> {
    await this.changes(table, 'prints the bill of', /Conferência solicitada|conta foi impressa/, (sight) =>
      sight.asks === 'Pessoas' ? this.types(2, 'Enter') : this.types('F4'),
    )
  }

  /** Somebody doesn't want what he ordered. */
  async cancels(table: number): Promise<void> {
    const done = /Cancelamento efetuado|está registrada/
    const isDone = await this.changes(table, 'cancels an item of', done, (sight) => {
      if (sight.dialog === 'Lista') return this.touches('Demora')
      return this.marks(sight) ?? this.touches('Cancelar')
    })
    if (isDone) this.ledger.cancels(this.marked)
  }

  /** Somebody joins his friends at another table, and takes his drink along. */
  async moves(table: number, to: number): Promise<void> {
    const done = /Transferencia efetuado|está registrada/
    await this.changes(table, `moves an item to table ${to} from`, done, (sight) => {
      if (sight.asks === 'Mesa Destino') return this.types(to, 'Enter')
      return this.marks(sight) ?? this.touches('Transferir')
    })
  }

  /** Two tables become one, unless somebody serves one of them or its bill is printed. */
  async joins(table: number, other: number): Promise<void> {
    let asked = false
    await this.until(
      `joins tables ${table} and ${other}`,
      ({ dialog }) => asked && !dialog,
      async ({ dialog, place, asks }) => {
        if (dialog) return this.types('Escape')
        if (place !== this.nobody)
          return place.startsWith('3:') ? this.touches('Sair') : this.types(this.accounts.key)
        asked = asks === 'Mesa'
        if (asked) await this.types(`${table}.${other}`, 'Enter')
      },
    )
    await this.leaves(table)
  }

  /** Takes money out of the drawer, if there is so much in it. */
  async withdraws(amount: string): Promise<void> {
    this.told = ''
    const isOver = () => /Sangria efetuada|Disponivel no maximo/.test(this.told)
    await this.until(
      `takes ${amount} out of the drawer`,
      ({ dialog }) => isOver() && !dialog,
      ({ dialog, asks }) => {
        if (isOver()) return this.types('Escape')
        if (asks === 'Valor') return this.types(amount, 'Enter')
        if (dialog === 'Pergunta') return this.types('Cofre', 'Enter')
        return dialog ? this.types('Escape') : this.types('Control+S')
      },
    )
    if (this.told.includes('Sangria efetuada')) this.ledger.takes(this.name, 'Dinheiro', amount, -1)
  }

  /** Marks one of an item that was sent: the same one, when it has to be done again. Nothing once it is marked. */
  private marks({ dialog, text, buttons }: Sight): Step {
    if (dialog !== 'Itens enviados') return this.types('F7')
    if (!/Total R\$ 0,00/.test(text)) return undefined
    this.marked ||= this.dice.oneOf(buttons.flatMap((button) => /^Mais (.+)/.exec(button)?.[1] ?? []))
    return this.touches(`Mais ${this.marked}`)
  }

  /** Changes something of a table, until the screen says that it is done. Whether it was: an empty table is left alone. */
  private async changes(
    table: number,
    what: string,
    done: RegExp,
    next: (sight: Sight) => Promise<unknown>,
  ): Promise<boolean> {
    this.told = ''
    this.marked = ''
    let isLeft = false
    await this.until(
      `${what} table ${table}`,
      () => isLeft || done.test(this.told) || refused.test(this.told),
      (sight) => {
        const opening = sight.dialog ? undefined : this.opens(sight, table)
        if (opening) return opening
        // It is empty, or its bill is closed already.
        isLeft = !sight.dialog && !sight.buttons.includes('Editar')
        return isLeft ? this.touches('Sair') : next(sight)
      },
    )
    await this.leaves(table)
    return done.test(this.told)
  }

  private leaves(table: number): Promise<void> {
    return this.until(
      `leaves table ${table}`,
      ({ dialog, place }) => !dialog && place === this.nobody,
      ({ dialog }) => (dialog ? this.types('Escape') : this.touches('Sair')),
    )
  }

  private async takesCash({ asks }: Sight, amount: string): Promise<void> {
    if (asks === 'Valor') await this.types(amount)
    await this.touches(/^Dinheiro/)
  }

  /** Opens what is to be paid, leaves for the payment by `pays`, and takes the money there until the sale has gone. */
  protected async paying(
    what: string,
    after: string,
    opens: (sight: Sight) => Step,
    pays: (sight: Sight) => Promise<unknown>,
    nothingToPay = () => false,
  ): Promise<void> {
    let counts: (() => void) | undefined
    const isAfter = (sight: Sight) => !sight.dialog && sight.place === after && !unsent(sight).length
    await this.until(
      what,
      (sight) => isAfter(sight) && !this.inDoubt && (!!counts || nothingToPay()),
      async (sight) => {
        if (sight.dialog === 'Pagamento') {
          if (sight.missing) return this.takesSomething(sight)
          counts = () => this.counts(sight)
          return this.commits(/^Finalizar/)
        }
        // A guest takes his time, and only sometimes too much.
        if (/Pix|Cartão/.test(sight.dialog) && !this.dice.hits(3)) return
        if (sight.dialog) return this.types('Escape')
        const opening = opens(sight)
        if (opening) return opening
        if (!this.inDoubt) return pays(sight)
        if (this.isDenied()) counts = undefined
        else if (!isAfter(sight)) return this.touches('Sair')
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
  private opens({ dialog, place, asks }: Sight, table: number): Step {
    if (dialog) return this.types('Escape')
    if (place === this.nobody && asks === this.accounts.asks) {
      this.opened = table
      return this.types(table, 'Enter')
    }
    if (!place.startsWith(`${this.accounts.screen}:`) || place === this.nobody)
      return this.types(this.accounts.key)
    return this.opened === table ? undefined : this.touches('Sair')
  }

  /** Enters what is missing in the order. Nothing when all of it is there. */
  protected enters(sight: Sight, wanted: readonly string[]): Step {
    const missing = wanted.find((name) => !unsent(sight).includes(name))
    if (missing === undefined) return undefined
    return this.dice.hits(3) ? this.losesPower() : this.types(this.menu[missing]!.IDExterno, 'Enter')
  }
}
