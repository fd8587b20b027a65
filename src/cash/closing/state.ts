// The closing that is being counted, and the last one that was made on this device.
import type { Operador } from '../../core/downloaded/records'
import { restored, store } from '../../core/storage'
import type { CaixaAberto } from '../session'
import type { LinhaBordeiro } from './bordereau'

export const fechamento = {
  /** Who closes the cash: not necessarily who is logged in. */
  operador: undefined as Operador | undefined,
  jsonBordeiro: [] as LinhaBordeiro[],
  /** The row that is being counted; −1 for none. */
  itemFormaPagamentoSelecionada: -1,
}

/** A closing as it went to the server: the session, and what was counted. */
export interface Fechado {
  JsonCaixaAbertoPrint: CaixaAberto[]
  JSONBordeiroPrint: LinhaBordeiro[]
}

export const ultimoFechamento: Fechado = { JsonCaixaAbertoPrint: [], JSONBordeiroPrint: [] }
const keys = ['JsonCaixaAbertoPrint', 'JSONBordeiroPrint'] as const

export function guardaUltimoFechamento(fechado: Fechado): void {
  Object.assign(ultimoFechamento, fechado)
  for (const key of keys) store(key, JSON.stringify(fechado[key]))
}

export function restauraUltimoFechamento(): void {
  for (const key of keys) ultimoFechamento[key] = restored(key)
}
