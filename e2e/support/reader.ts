// Somebody who gets on whatever comes up: he looks at the screen, answers what it asks, and does what comes next. Nothing is
// a script here, since anything may come between two steps.
import type { Page } from 'playwright-core'
import { truths } from './acquirers'
import { touch } from './hands'
import type { Screen } from './screen'
import { glance, type Sight } from './sight'

/** What ends the wait for an answer that may take minutes. */
const goesOn = 'Não esperar mais'

export type Answers = [question: RegExp, answer: string | (() => string)][]

export abstract class Reader {
  /** What was seen and done, for whoever looks for the reason of a failure. */
  readonly diary: string[] = []
  /** What the screen has said. */
  protected told = ''
  /** How questions are answered that may come at any moment: always alike, or as the case is. */
  protected readonly answers: Answers = []
  /** For as long as anybody puts up with a screen that doesn't get him on, in ms. */
  protected readonly patience: number = 60_000

  constructor(
    readonly name: string,
    readonly page: Page,
    readonly screen: Screen = page,
  ) {
    page.setDefaultTimeout(5000)
  }

  /** Between two looks; nothing is seen of a busy screen. */
  protected abstract rests(sight: Sight | undefined): Promise<unknown>
  /** What he answers who has asked the acquirer. */
  protected abstract truth(question: string, options: readonly string[]): Promise<string>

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
      else if (sight && !(await this.isHeldUp(sight))) {
        if (isDone(sight)) return
        await next(sight)
      }
      if (Date.now() - since > this.patience)
        throw new Error(`${this.name} is stuck: ${what}. ${JSON.stringify(sight)}`)
      await this.rests(sight)
    }
  }

  #seen = ''
  private async looks(): Promise<Sight | undefined> {
    const sight = await this.screen.locator(':root').evaluate(glance)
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
    if (sight) this.hears(sight.toasts.join())
    return sight
  }

  protected hears(text: string): void {
    this.told += text
  }

  /** Whether something else has to be done first that may come at any moment: the device wants to know who goes on. */
  protected async isHeldUp({ dialog, buttons, asks }: Sight): Promise<boolean> {
    if (buttons.includes(goesOn)) await this.touches(goesOn)
    else if (!dialog && buttons.includes('Vendas')) await this.touches('Vendas')
    else if (asks === 'Código') await this.types(10, 'Enter')
    else if (asks === 'Senha') await this.types(1234, 'Enter')
    else return false
    return true
  }

  private async reads({ text, buttons }: Sight): Promise<void> {
    this.hears(text)
    const usual = this.answers.find(([question]) => question.test(text))?.[1]
    const known = truths.test(text)
      ? await this.truth(text, buttons)
      : typeof usual === 'function'
        ? usual()
        : usual
    // What only wants to be read may have controls beside its "OK".
    const answer = buttons.find((button) =>
      known ? button.endsWith(known) : button === 'OK' || buttons.length === 1,
    )
    if (!answer) throw new Error(`${this.name} doesn't know what to answer: ${text}`)
    await this.touches(answer)
  }

  /** Touches buttons that are still there: between a look and a touch the screen may change. */
  async touches(...names: (string | RegExp)[]): Promise<void> {
    this.notes(`touches ${names}`)
    await touch(this.screen, ...names).catch(() => this.notes('finds it gone'))
  }

  /** Types at a hurried hand's pace. */
  protected async types(...keys: (string | number)[]): Promise<void> {
    this.notes(`types ${keys}`)
    for (const key of keys.map(String))
      if (/^(Enter|Escape|F\d+|Control\+\w)$/.test(key)) await this.page.keyboard.press(key, { delay: 60 })
      else await this.page.keyboard.type(key, { delay: 60 })
  }
}
