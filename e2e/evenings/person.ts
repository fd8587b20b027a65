// Somebody at work who gets on whatever happens: he looks at the screen, and does what comes next. Nothing is a script
// here, since on a bad line anything may come between two steps.
import type { Page, Request } from 'playwright-core'
import type { Produto } from '../../src/core/downloaded/records'
import { truths } from '../support/acquirers'
import { touch } from '../support/hands'
import type { Dice } from './dice'
import type { Evening } from './house'
import { glance, type Sight } from './sight'

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** For as long as anybody puts up with a screen that doesn't get him on. */
const patience = 240_000

/** What ends the wait for an answer that may take minutes. */
const goesOn = 'Não esperar mais'

/** The requests after which money or items are elsewhere. */
const moves = /Function=(FinalizarVendaMesa|retornaNumeroPedido|receberEntrega)&/

export type Menu = Record<string, Produto>

/** What guests' orders are kept under: how a screen names it, asks for it, and is turned to it. */
const onTables = { screen: 3, asks: 'Mesa', key: 'F11' }
export const onCards: typeof onTables = { screen: 4, asks: 'Cartão', key: 'F12' }

export abstract class Person {
  /** What was seen and done, for whoever looks for the reason of a failure. */
  readonly diary: string[] = []
  /** What the screen has said since the power went. */
  protected told = ''
  /** The power went just when something was sent, and nobody has looked yet whether it counts. */
  protected inDoubt = false
  /** How questions are answered that may come at any moment. */
  protected readonly answers: [question: RegExp, answer: string][] = []

  constructor(
    readonly name: string,
    readonly page: Page,
    protected readonly dice: Dice,
    protected readonly evening: Evening,
    protected readonly accounts = onTables,
  ) {
    page.setDefaultTimeout(5000)
  }

  /** Where the screen is when it waits for the next table or card. */
  protected get nobody(): string {
    return `${this.accounts.screen}:0`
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
      else if (sight && !(await this.isHeldUp(sight))) {
        if (isDone(sight)) return
        await next(sight)
      }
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
    if (sight) this.hears(sight.toasts.join())
    return sight
  }

  private hears(text: string): void {
    this.told += text
    // A card that has been paid is over, and so is a delivery.
    if (/está registrad|JÁ UTILIZADO|já foi recebido no terminal/.test(text)) this.inDoubt = false
  }

  /** The device goes dark, and comes back with whatever it has kept. */
  protected async losesPower(): Promise<void> {
    this.notes('loses power')
    // The page comes from the server, which may be away as well.
    while (!(await this.page.reload().catch(() => false))) await wait(1000)
  }

  /** Touches what moves items or money. Now and then the power goes just when the server is asked. */
  protected async commits(button: string | RegExp): Promise<void> {
    const isAsked = (request: Request) => moves.test(`${request.url()}${request.postData()}`)
    const asked = this.dice.hits(8) && this.page.waitForRequest(isAsked).catch(() => false)
    await this.touches(button)
    if (!(await asked)) return
    await wait(this.dice.upTo(1000))
    await this.losesPower()
    this.told = ''
    this.inDoubt = true
  }

  /**
   * Whether what was sent when the power went has to be done again: the screen has said so by now, or that the kitchen
   * must know whether an order has come since.
   */
  protected async isDenied(since = 0): Promise<boolean> {
    this.inDoubt = false
    if (this.told.includes('Confira antes de repetir'))
      return !(await this.evening.house.hasOrder(this.page, since))
    return /não foi registrada|não enviado/.test(this.told)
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
    const known = truths.test(text)
      ? await this.evening.house.truth(text, buttons, this.page, this.dice)
      : this.answers.find(([question]) => question.test(text))?.[1]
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
      if (/^(Enter|Escape|F\d+|Control\+\w)$/.test(key)) await this.page.keyboard.press(key, { delay: 60 })
      else await this.page.keyboard.type(key, { delay: 60 })
  }
}
