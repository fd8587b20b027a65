// Who works on an evening that nobody has planned: the power goes just when something is sent.
import type { Page, Request } from 'playwright-core'
import type { Produto } from '../../src/core/downloaded/records'
import { plain } from '../../src/core/text'
import { scans, tapsTwice } from '../support/hands'
import { Reader } from '../support/reader'
import { inReach } from '../support/screen'
import type { Sight } from '../support/sight'
import type { Dice } from './dice'
import type { Evening } from './house'

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** The requests after which money or items are elsewhere. */
const moves = /Function=(FinalizarVendaMesa|retornaNumeroPedido|receberEntrega)&/

export type Menu = Record<string, Produto>

/** What guests' orders are kept under: how a screen names it, asks for it, and is turned to it. */
const onTables = { screen: 3, asks: 'Mesa', key: 'F11' }
export const onCards: typeof onTables = { screen: 4, asks: 'Cartão', key: 'F12' }

/** Somebody at work on a bad line. */
export abstract class Person extends Reader {
  protected override readonly patience = 240_000
  /** The power went just when something was sent, and nobody has looked yet whether it counts. */
  protected inDoubt = false

  constructor(
    name: string,
    page: Page,
    protected readonly dice: Dice,
    protected readonly evening: Evening,
    protected readonly accounts = onTables,
  ) {
    super(name, page)
  }

  /** Where the screen is when it waits for the next table or card. */
  protected get nobody(): string {
    return `${this.accounts.screen}:0`
  }

  protected rests(): Promise<unknown> {
    return wait(60 + this.dice.upTo(340))
  }

  protected truth(question: string, options: readonly string[]): Promise<string> {
    return this.evening.house.truth(question, options, this.page, this.dice)
  }

  /** A member agrees to an order with his PIN, and mistypes it now and then. */
  protected override async isHeldUp(sight: Sight): Promise<boolean> {
    if (sight.asks !== 'Senha Pedido') return super.isHeldUp(sight)
    const member = this.evening.members!.find(({ Nome }) => plain(sight.text).includes(plain(Nome)))!
    await this.types(this.dice.hits(10) ? 9 : String(member.Senha), 'Enter')
    return true
  }

  /** A nervous finger doubles every tenth touch. Where each one counts, he would see two, and take one back. */
  override async touches(...names: (string | RegExp)[]): Promise<void> {
    const last = names.at(-1)!
    if (/^(\d$|Mais|Menos)/.test(String(last)) || !this.dice.hits(10)) return super.touches(...names)
    if (names.length > 1) await super.touches(...names.slice(0, -1))
    this.notes(`touches ${last} twice`)
    const button = inReach(this.page.getByRole('button', { name: last, exact: true })).first()
    await tapsTwice(button, 60 + this.dice.upTo(170)).catch(() => this.notes('finds it gone'))
  }

  /** A scanner reads a code, and now and then twice. */
  protected async scans(code: string | number): Promise<void> {
    const codes = this.dice.hits(30) ? [code, code] : [code]
    this.notes(`scans ${codes}`)
    await scans(this.page, ...codes)
  }

  protected override hears(text: string): void {
    super.hears(text)
    // A card that has been paid is over, and so is a delivery.
    if (/está registrad|JÁ UTILIZADO|não cadastrado na portaria|já foi recebido no terminal/.test(text))
      this.inDoubt = false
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
}
