// An evening at a bar: a till, another one that also takes calls, and an order pad share four tables.
import { customers } from '../../venue/books/delivery/customers'
import { changeSettings } from '../../venue/demo/settings'
import { membersClub } from '../../venue/demo/venues/members-club'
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
  /** Where there is another night: everybody goes home, whether or not he has paid. */
  nightEnds?: () => Promise<void>
  lastGuestsPay: () => Promise<void>
  /** What else has to add up. */
  checks?: () => void
}

export interface Place extends Evening {
  another: () => Dice
}

const phones = ['987650002', '987650003', '987650004']

/** The bar of a club, whose members sit at the tables of their numbers, order with their PINs and sign. */
export function members(place: Place): Promise<Staff> {
  const { records } = place.house.venue
  changeSettings(records, membersClub.settings)
  membersClub.prepare!(records)
  const members = records
    .find(customers)
    .filter(({ Matricula }) => Matricula)
    .map((member) => ({ ...member, Bloqueado: false }))
  records.put(customers, ...members)
  return bar(
    { ...place, members },
    members.map(({ Matricula }) => Number(Matricula)),
  )
}

export async function bar({ another, ...evening }: Place, tables = [1, 2, 3, 4]): Promise<Staff> {
  const dice = another()
  const at = async (terminal: number, size?: typeof phone) =>
    [await evening.house.terminal({ terminal, size }, another()), another(), evening] as const
  const till = new Till('till', ...(await at(1)))
  const desk = new Desk('desk', ...(await at(2)))
  const pad = new Pad('pad', ...(await at(9, phone)))

  const table = () => dice.oneOf(tables)
  /** Each guest pays another one: the button that takes it back is found by that. */
  const part = () => `${dice.upTo(9)},${10 + dice.upTo(89)}`
  const twoTables = (): [number, number] => {
    const first = table()
    return [first, dice.oneOf(tables.filter((other) => other !== first))]
  }
  const wants = () => [...new Set(dice.someOf(Object.keys(evening.menu), 3))]
  const ordered = (table: number) => [table, wants()] as const
  const groups = (till: Till) => [
    () => till.joins(...twoTables()),
    async () => {
      const [first, second] = twoTables()
      await till.joins(first, second)
      if (dice.hits(50)) await till.takesPart(first, part())
      await till.parts(first)
    },
  ]
  const sells = (till: Till) => [
    // What members order is never one bill, and waits for a PIN before the next order.
    ...(evening.members ? [] : [...groups(till), () => till.typesOrders(...twoTables().map(ordered))]),
    () => till.orders(table(), wants()),
    () => till.orders(table(), wants()),
    () => till.typesOrders(ordered(table())),
    () => till.sellsAtCounter(wants()),
    () => till.isPaid(table()),
    () => till.takesPart(table(), part()),
    () => till.givesPartBack(table()),
    () => till.givesBack(dice.hits(50)),
    () => till.printsBill(table()),
    () => till.cancels(table()),
    () => till.moves(...twoTables()),
    async () => {
      const mine = table()
      await till.triesCard(mine)
      await till.orders(mine, wants())
      await till.isPaid(mine)
      // The next guests are waiting already.
      await till.orders(mine, wants())
    },
    async () => {
      // He pays for all, with a tip, before they find out that a drink never came.
      const mine = table()
      await till.takesPart(mine, '90,00', 'Cartão de débito')
      await till.cancels(mine)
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
        () => desk.delivers(dice.oneOf(phones), wants()),
        () => desk.delivers(dice.oneOf(phones), wants(), 'nobody'),
      ],
      [() => pad.orders(table(), wants()), () => pad.readsOrder(table(), wants())],
    ],
    async lastGuestsPay() {
      for (const table of tables) await till.isPaid(table)
    },
  }
}
