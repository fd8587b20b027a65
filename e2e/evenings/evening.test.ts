// An evening that nobody has planned: people work side by side on bad lines, the server dies now and then, and at the end
// everything adds up. `SEEDS=7 SECONDS=240` plays one again; one that fails tells all that was seen and done.
import { expect, onTestFailed, test } from 'vitest'
import { items as accountItems } from '../../venue/books/items'
import { items as counterItems } from '../../venue/books/records'
import { products } from '../../venue/demo/menu'
import { paymentForms } from '../../venue/demo/payment-forms'
import type { RunningVenue } from '../../venue/server/server'
import { books, expectClosed } from '../support/books'
import { phone } from '../support/harness'
import { Cashier } from '../support/people'
import { onDevice } from '../support/records'
import { Dice } from './dice'
import { House } from './house'
import { Ledger } from './ledger'
import { Pad } from './pad'
import type { Menu, Person } from './person'
import { Till } from './till'

const seeds = process.env.SEEDS?.split(',') ?? ['1', '2']
const length = Number(process.env.SECONDS ?? 30) * 1000
const tables = [1, 2, 3, 4]
const onTheMenu = [101, 104, 201, 202, 301, 401, 503]

async function plays(seed: string): Promise<void> {
  const dice = new Dice(Number(seed))
  const another = () => new Dice(dice.upTo(1e9))
  const ledger = new Ledger()
  const house = await House.open()
  const menu = menuOf(house.venue)
  const wants = () => [...new Set(dice.someOf(Object.keys(menu), 3))]

  const tills = await Promise.all(
    [1, 2].map(async (terminal) => {
      const page = await house.terminal({ terminal }, another())
      return new Till(`till ${terminal}`, page, another(), ledger, menu)
    }),
  )
  const pad = new Pad(
    'pad',
    await house.terminal({ terminal: 9, size: phone }, another()),
    another(),
    ledger,
    menu,
  )
  const people: Person[] = [...tills, pad]
  const diaries = () => people.flatMap(({ diary }) => diary).sort()
  onTestFailed(() => console.log(diaries().join('\n')))

  const end = Date.now() + length
  async function works(...acts: (() => Promise<void>)[]): Promise<void> {
    while (Date.now() < end) await dice.oneOf(acts)()
  }
  const table = () => dice.oneOf(tables)
  const waits = works(() => pad.orders(table(), wants()))
  const sell = tills.map((till) =>
    works(
      () => till.orders(table(), wants()),
      () => till.sellsAtCounter(wants()),
      () => till.isPaid(table()),
      () => till.takesPart(table(), '7,35'),
    ),
  )
  async function evening(): Promise<void> {
    await Promise.all([house.serverDiesUntil(end, another()), waits, ...sell])
    house.repairsLines()
    for (const table of tables) await tills[0]!.isPaid(table)
    for (const { page } of people) await expect.poll(() => onDevice(page)).toBe(0)
  }
  const all = evening()
  await Promise.all([all, house.guestsShowCards(all, another())])

  const { venue } = house
  for (const { due, total, paid } of books(venue)) expect(total, paid.join(', ')).toBe(due)
  expect(itemsSold(venue)).toEqual(Object.fromEntries(ledger.ordered))
  for (const [index, { name, page }] of tills.entries()) {
    page.setDefaultTimeout(30_000)
    const device = { page, context: page.context(), errors: [] }
    const cashier = new Cashier(venue, device, { terminal: index + 1, code: 10, password: 1234 })
    const figures = ledger.figures(name, venue.records.find(paymentForms))
    await cashier.closesCash(figures)
    await expectClosed(venue, index + 1, figures)
  }
}

test.each(seeds)('an evening adds up (SEEDS=%s)', plays, length + 600_000)

/** Drinks that are sold without a question. */
const menuOf = ({ records }: RunningVenue): Menu =>
  Object.fromEntries(
    records
      .find(products)
      .filter(({ IDExterno }) => onTheMenu.includes(IDExterno))
      .map((product) => [product.Nome, product]),
  )

/** How many of each product the books hold. */
function itemsSold({ records }: RunningVenue): Record<string, number> {
  const sold: Record<string, number> = {}
  for (const { IDProduto, Qtde } of [...records.find(accountItems), ...records.find(counterItems)]) {
    const { Nome } = records.get(products, Number(IDProduto))!
    sold[Nome] = (sold[Nome] ?? 0) + Number(Qtde)
  }
  return sold
}
