// Somebody at work who gets on whatever happens: he looks at the screen, and does what comes next. Nothing is a script
// here, since on a bad line anything may come between two steps.
import type { Page } from 'playwright-core'
import type { Produto } from '../../src/core/downloaded/records'
import { touch } from '../support/hands'
import type { Dice } from './dice'
import type { Ledger } from './ledger'
import { glance, type Sight } from './sight'

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** For as long as anybody puts up with a screen that doesn't get him on. */
const patience = 150_000

export type Menu = Record<string, Produto>

export abstract class Person {
  /** What was seen and done, for whoever looks for the reason of a failure. */
  readonly diary: string[] = []
  /** How questions are answered that may come at any moment. */
  protected readonly answers: [question: RegExp, answer: string][] = []

  constructor(
    readonly name: string,
    readonly page: Page,
    protected readonly dice: Dice,
    protected readonly ledger: Ledger,
    protected readonly menu: Menu,
  ) {
    page.setDefaultTimeout(5000)
  }

  protected notes(text: string): void {
    this.diary.push(`${new Date().toISOString().slice(11, 23)} ${this.name}: ${text}`)
  }

  /** Goes on until something is done, with whatever comes next. Messages are read and answered in between. */
  protected async until(
    what: string,
    isDone: (sight: Sight) => boolean,
    next: (sight: Sight) => Promise<unknown>,
  ): Promise<void> {
    this.notes(`— ${what}`)
    const since = Date.now()
    for (;;) {
      const sight = await this.looks()
      if (sight?.dialog === 'Mensagem') await this.reads(sight)
      else if (sight && (await this.logsIn(sight))) continue
      else if (sight && isDone(sight)) return
      else if (sight) await next(sight)
      if (Date.now() - since > patience)
        throw new Error(`${this.name} is stuck: ${what}. ${JSON.stringify(sight)}`)
      await wait(60 + this.dice.upTo(340))
    }
  }

  #seen = ''
  private async looks(): Promise<Sight | undefined> {
    const sight = await this.page.evaluate(glance)
    const seen = sight
      ? [
          sight.dialog || sight.place,
          sight.asks,
          sight.dialog === 'Mensagem' ? sight.text : sight.missing,
        ].join(' ')
      : 'busy'
    if (seen !== this.#seen) this.notes(`sees ${seen}`)
    this.#seen = seen
    for (const toast of sight?.toasts ?? []) this.notes(`reads ${toast}`)
    return sight
  }

  /** The device goes dark, and comes back with whatever it has kept. */
  protected async losesPower(): Promise<void> {
    this.notes('loses power')
    await this.page.reload()
  }

  /** Whether the device wanted to know who goes on. */
  private async logsIn({ dialog, buttons, asks }: Sight): Promise<boolean> {
    if (!dialog && buttons.includes('Vendas')) await this.touches('Vendas')
    else if (asks === 'Código') await this.types(10, 'Enter')
    else if (asks === 'Senha') await this.types(1234, 'Enter')
    else return false
    return true
  }

  private async reads({ text, buttons }: Sight): Promise<void> {
    const [, known] = this.answers.find(([question]) => question.test(text)) ?? []
    const answer = known
      ? buttons.find((button) => button.endsWith(known))
      : buttons.length === 1 && buttons[0]
    if (!answer) throw new Error(`${this.name} doesn't know what to answer: ${text}`)
    await this.touches(answer)
  }

  /** Touches buttons that are still there: between a look and a touch the screen may change. */
  protected async touches(...names: (string | RegExp)[]): Promise<void> {
    this.notes(`touches ${names}`)
    await touch(this.page, ...names).catch(() => this.notes('finds it gone'))
  }

  /** Types at a hurried hand's pace. */
  protected async types(...keys: (string | number)[]): Promise<void> {
    this.notes(`types ${keys}`)
    for (const key of keys.map(String))
      if (/^(Enter|Escape|F\d+)$/.test(key)) await this.page.keyboard.press(key, { delay: 60 })
      else await this.page.keyboard.type(key, { delay: 60 })
  }
}
