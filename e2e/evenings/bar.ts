// An evening at a bar: a till, another one that also takes calls, and an order pad share four tables.
import { phone } from '../support/harness'
import { Desk } from './desk'
import type { Dice } from './dice'
import type { Evening } from './house'
import { Pad } from './pad'
import type { Person } from './person'
import { Till } from './till'

export interface Staff {
  people: Person[]
  /** Those who hand in money, by the number of their register. */
  tills: Till[]
  /** What each of them may do next. */
  acts: (() => Promise<unknown>)[][]
  lastGuestsPay: () => Promise<void>
}

export interface Place extends Evening {
  another: () => Dice
}

const tables = [1, 2, 3, 4]
const customers = ['987650002', '987650003', '987650004']

export async function bar({ another, ...evening }: Place): Promise<Staff> {
  const dice = another()
  const at = async (terminal: number, size?: typeof phone) =>
    [await evening.house.terminal({ terminal, size }, another()), another(), evening] as const
  const till = new Till('till', ...(await at(1)))
  const desk = new Desk('desk', ...(await at(2)))
  const pad = new Pad('pad', ...(await at(9, phone)))

  const table = () => dice.oneOf(tables)
  const twoTables = (): [number, number] => {
    const first = table()
    return [first, (first % tables.length) + 1]
  }
  const wants = () => [...new Set(dice.someOf(Object.keys(evening.menu), 3))]
  const sells = (till: Till) => [
    () => till.orders(table(), wants()),
    () => till.orders(table(), wants()),
    () => till.sellsAtCounter(wants()),
    () => till.isPaid(table()),
    () => till.takesPart(table(), '7,35'),
    () => till.givesPartBack(table()),
    () => till.givesBack(dice.hits(50)),
    () => till.printsBill(table()),
    () => till.cancels(table()),
    () => till.moves(...twoTables()),
    () => till.joins(...twoTables()),
    async () => {
      const [first, second] = twoTables()
      await till.joins(first, second)
      if (dice.hits(50)) await till.takesPart(first, '7,35')
      await till.parts(first)
    },
    async () => {
      const mine = table()
      await till.triesCard(mine)
      await till.orders(mine, wants())
      await till.isPaid(mine)
      // The next guests are waiting already.
      await till.orders(mine, wants())
    },
    () => till.withdraws('10,00'),
  ]
  return {
    people: [till, desk, pad],
    tills: [till, desk],
    acts: [
      sells(till),
      [
        ...sells(desk),
        () => desk.delivers(dice.oneOf(customers), wants()),
        () => desk.delivers(dice.oneOf(customers), wants()),
      ],
      [() => pad.orders(table(), wants())],
    ],
    async lastGuestsPay() {
      for (const table of tables) await till.isPaid(table)
    },
  }
}
