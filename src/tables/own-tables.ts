// The tables that an operator has served from this device. The map marks them, so that he finds them at once.
import { restored } from '../core/restored'
import { store } from '../core/storage'
import { indiceUsuarioLogado } from '../terminal/operators'
import { jsonOperadores } from '../terminal/records'

interface Served {
  Operador: number | undefined
  Mesa: number
}
const key = 'mesasAtendidas'
const operator = (): number | undefined => jsonOperadores[indiceUsuarioLogado]?.ID

export function lembraMesas(mesas: readonly number[]): void {
  const others = restored<Served[]>(key).filter(
    ({ Mesa, Operador }) => Operador !== operator() || !mesas.includes(Mesa),
  )
  const now = [...new Set(mesas)].map((Mesa) => ({ Operador: operator(), Mesa }))
  store(key, JSON.stringify([...others, ...now]))
}

/** The operator's own ones among the open tables. Those that were paid since belong to nobody. */
export function minhasMesas(open: ReadonlySet<number>): ReadonlySet<number> {
  const served = restored<Served[]>(key)
  const still = served.filter(({ Mesa }) => open.has(Mesa))
  if (still.length < served.length) store(key, JSON.stringify(still))
  return new Set(still.filter(({ Operador }) => Operador === operator()).map(({ Mesa }) => Mesa))
}
