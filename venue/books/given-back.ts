// Cash that one session took and another gives back: a guest pays a part of his table at the door, and gets it back at the
// bar, or after the change of shifts. It still lies in the drawer that took it, which goes on counting it. The drawer that
// it comes out of books it as money taken out, so that both closings are true.
import { randomUUID } from 'node:crypto'
import { ehDinheiro } from '../../src/core/downloaded/payment-kinds'
import { fomataValorNumerico, sumOf } from '../../src/core/money'
import { tipos } from '../../src/printing/jobs'
import { wireDate } from '../dates'
import { paymentForms } from '../demo/payment-forms'
import { terminalOf } from '../demo/settings'
import { printAtDesk } from '../paper/printing'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'
import {
  type CashSession,
  cashSessions,
  lastSession,
  payments,
  type SessionRecord,
  withdrawalReceipt,
  withdrawals,
} from './cash'
import { registrations } from './terminals'

interface Taken {
  GUIDAbertura?: string
  IDFormaPagamento?: unknown
  Valor?: unknown
}

/** The last session of the register that asks, closed or not. */
export function sessionOfSender(p: Parameters, venue: Venue): CashSession | undefined {
  const [sender] = venue.find(registrations, { GUID: p.text('GuidTerminal') })
  return sender && lastSession(venue, terminalOf(venue, sender.Terminal).IDPDV ?? 0)
}

export function isCash(venue: Venue, { IDFormaPagamento }: Taken): boolean {
  const form = venue.get(paymentForms, Number(IDFormaPagamento))
  return form !== undefined && ehDinheiro(form)
}

/** Whether a payment is cash in the drawer of another session. */
export function liesElsewhere(venue: Venue, { GUID }: CashSession, payment: Taken): boolean {
  const taker = payment.GUIDAbertura && venue.get(cashSessions, payment.GUIDAbertura)
  return Boolean(taker && taker.GUID !== GUID && isCash(venue, payment))
}

/** Takes out of a session's drawer what other sessions took of these payments. */
export function giveBack(
  p: Parameters,
  venue: Venue,
  session: CashSession,
  paid: readonly Taken[],
  Motivo: string,
  Operador = p.number('Operador'),
): void {
  const elsewhere = paid.filter((payment) => liesElsewhere(venue, session, payment))
  for (const IDFormaPagamento of new Set(elsewhere.map((payment) => Number(payment.IDFormaPagamento)))) {
    const ofForm = elsewhere.filter((payment) => Number(payment.IDFormaPagamento) === IDFormaPagamento)
    const { GUID: GUIDAbertura, ID: IDAbertura, IDCaixa, DataCaixa } = session
    const before = venue.find(withdrawals, { GUIDAbertura }).map(({ ID }) => Number(ID))
    const withdrawal = {
      GUID: randomUUID(),
      ID: Math.max(0, ...before) + 1,
      GUIDAbertura,
      IDAbertura,
      IDCaixa,
      DataCaixa,
      Data: wireDate(),
      dataRegistro: wireDate(),
      IDFormaPagamento,
      Motivo,
      Operador,
      Impresso: 0,
      Cancelado: false,
      Valor: fomataValorNumerico(sumOf(ofForm, ({ Valor }) => Number(Valor))),
      Troco: false,
      ValorTroco: 0,
      Retirada: 1,
    }
    venue.put(withdrawals, withdrawal)
    printAtDesk(venue, p, withdrawalReceipt(venue, withdrawal), tipos.sangria)
  }
}

/** What a cancelled order was paid with goes back to the guest. Payments may arrive only after it was cancelled. */
export function giveBackOrder(
  p: Parameters,
  venue: Venue,
  order: SessionRecord,
  paid: readonly SessionRecord[],
): void {
  const own = paid.filter(({ GUIDAbertura }) => GUIDAbertura === order.GUIDAbertura)
  venue.put(payments, ...own.map((payment) => ({ ...payment, Cancelado: true })))
  const session = venue.get(cashSessions, order.GUIDAbertura)
  const Operador = Number(order.OperadorCancelamento)
  if (session) giveBack(p, venue, session, paid, `Devolução, pedido ${order.ID}`, Operador)
}
