// The closing that is being counted, and the last one that was made on this device.
import type { FormaDePagamento, Operador } from '../../core/downloaded/records'
import { restored, store } from '../../core/storage'
import type { CaixaAberto } from '../session'

/** A row goes to the server whole, with all that was downloaded of its form. */
export interface LinhaBordeiro extends FormaDePagamento {
  GUID: string
  /** The payments that were neither reversed nor cancelled with their order. */
  Valor: number
  /** The change in the drawer; on the first cash row alone. */
  Troco: number
  /** What was taken out: in all, of the takings, and of the change. */
  Sangria: number
  SangriaDinheiro: number
  SangriaTroco: number
  /** What was counted, and how it was added up. */
  ValorApurado: number
  Conta: string
  Editavel: boolean
  /** 1: an integrated form was paid in without its integration, so its slips are counted by hand. */
  FormaPgtoPosSemIntegrar?: 1
}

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
