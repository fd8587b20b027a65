// What the printed bill of a table or card comes to. Both widths of paper tell the same amounts.

import { precoUnitario } from '../../catalogue/amount'
import { fomataValorNumerico, sumOf } from '../../core/money'
import { ehCartao } from '../../core/state'
import { itensDaMesa, pagoDaConta } from '../../sales/account'
import { state as sale } from '../../sales/state'
import { totaisDe } from '../../sales/totals'
import type { PagamentoParcial } from '../state'
import { state as tables } from '../state'
import { type LinhaConta, montaJsonConta } from './bill-lines'

export type BillLine = LinhaConta & { unitPrice: number }

export interface Bill {
  Mesa: number
  /** In the order in which they were ordered; free ones too. */
  lines: BillLine[]
  subtotal: number
  service: number
  /** What a card lacks to its minimum consumption. */
  consumption: number
  discount: number
  /** Before what was already paid, and after it. */
  total: number
  payments: PagamentoParcial[]
  due: number
  people: number
}

const added = (amounts: readonly number[]): number => fomataValorNumerico(sumOf(amounts))

/** Each card of a group is one guest. */
function peopleOf(first: BillLine | undefined, Pessoas: number): number {
  const grouped = ehCartao() && first?.MesasAgrupadas
  return grouped ? grouped.split('|').length + 1 : Math.max(Pessoas || 1, 1)
}

/** The bill of an account as this terminal knows it, with the service and the discount that the sale in hand has. */
export function billOf(Mesa: number, Pessoas = 1, consumption = 0): Bill {
  const lines = montaJsonConta(Mesa).map((line) => ({ ...line, unitPrice: precoUnitario(line) }))
  const items = totaisDe(itensDaMesa(Mesa))
  const [subtotal, service] = [fomataValorNumerico(items.subtotal), fomataValorNumerico(items.service)]
  const discount = sale.totalDesconto
  const total = added([subtotal, service, consumption, -discount])
  const payments = tables.jsonParcial
    .filter((payment) => payment.Mesa === Mesa)
    .map((payment) => ({ ...payment, Valor: pagoDaConta(payment) }))
  const due = added([total, ...payments.map(({ Valor }) => -Valor)])
  const people = peopleOf(lines[0], Pessoas)
  return { Mesa, lines, subtotal, service, consumption, discount, total, payments, due, people }
}
