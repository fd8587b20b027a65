// Payments of recorded orders that are given back.
import { payments, type SessionRecord } from '../books/cash'
import { Refusal } from '../refusal'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'

function paymentOf(p: Parameters, venue: Venue): SessionRecord {
  const payment = venue.get(payments, p.text('GUID'))
  if (!payment) throw new Refusal('Pagamento não encontrado')
  return payment
}

/** A reversal that is begun and never finished stays in sight: `TEFCancelado` 1. */
export function IniciaCancelamentoTEF(p: Parameters, venue: Venue): string {
  const payment = paymentOf(p, venue)
  if (payment.TEFCancelado === 2) throw new Refusal('Pagamento já estornado')
  venue.put(payments, { ...payment, TEFCancelado: 1 })
  return '1'
}

export function FinalizaCancelamentoTEF(p: Parameters, venue: Venue): string {
  const { resultCancelado, TEFNSUCancelado, TEFAutorizacaoCancelado } = p.all()
  const reversal = { resultCancelado, TEFNSUCancelado, TEFAutorizacaoCancelado }
  venue.put(payments, { ...reversal, ...paymentOf(p, venue), TEFCancelado: 2 })
  return '1'
}
