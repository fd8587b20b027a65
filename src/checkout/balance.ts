// What the listed payments come to against the bill.
import { ehDinheiro } from '../core/downloaded/payment-kinds'
import { fomataValorNumerico } from '../core/money'
import { state as sale } from '../sales/state'
import { jsonPagamentosSelecionados, type Pagamento } from './payments'

export interface TotaisPagamento {
  /** Everything paid, and what of it is paid in this sale. */
  totalPagamentoSelecinado: number
  totalPagamentoSelecinadoSemParcial: number
  totalDinheiroSelecinado: number
  /** The cash that change can be given from: a tip stays where it is. */
  totalDinheiroTrocoDisponivel: number
  /** Paid beyond the bill, and not handed back. */
  valorMaiorPagamentoSelecinado: number
  /** Paid less due: below 0 something is missing. */
  trocoPagamentoSelecionado: number
  /** The change that is handed back. */
  trocoRealPagamentoSelecionado: number
}

/** The amounts of payments, without the drift of adding them up. */
export const sum = (payments: readonly Pagamento[], field: 'Valor' | 'ValorMaior' = 'Valor'): number =>
  fomataValorNumerico(
    payments.reduce((total, payment) => total + payment[field], 0),
    8,
  )

/** What the payments have to cover: what was already paid of an account is among them. */
export const totalDaConta = (): number =>
  fomataValorNumerico(sale.subTotalConta + sale.totalAcrescimo - sale.totalDesconto, 8)

export function calculaTotalPagamentoSelecionado(): TotaisPagamento {
  const payments = jsonPagamentosSelecionados
  const cash = payments.filter(ehDinheiro)
  const paid = sum(payments)
  const over = sum(payments, 'ValorMaior')
  const balance = fomataValorNumerico(paid - totalDaConta())
  return {
    totalPagamentoSelecinado: paid,
    totalPagamentoSelecinadoSemParcial: sum(payments.filter(({ Parcial }) => !Parcial)),
    totalDinheiroSelecinado: sum(cash),
    totalDinheiroTrocoDisponivel: sum(cash.filter(({ Repique }) => !Repique)),
    valorMaiorPagamentoSelecinado: over,
    trocoPagamentoSelecionado: balance,
    trocoRealPagamentoSelecionado: fomataValorNumerico(balance - over),
  }
}

/** What is still to be paid; 0 when nothing is. */
export const valorQueFalta = (): number =>
  Math.max(-calculaTotalPagamentoSelecionado().trocoPagamentoSelecionado, 0)

/** Makes up for a payment that is about to leave: what others paid too much may be due now. */
export function reajustaValorMaiorPagamentoSelecionado(leaving: Pagamento): void {
  const overpaid = jsonPagamentosSelecionados.filter(({ ValorMaior }) => ValorMaior > 0)
  let due = leaving.Valor - leaving.ValorMaior
  if (due <= 0 || !leaving.ValorMaior || overpaid.length < 2) return
  for (const payment of overpaid) {
    if (payment === leaving || due <= 0) continue
    const before = payment.ValorMaior
    payment.ValorMaior = Math.max(fomataValorNumerico(before - due, 8), 0)
    due -= before
  }
}
