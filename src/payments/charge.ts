// Charging a payment that was just listed: by its integration, or with the numbers on the slip of a card machine that
// stands by itself.

import { pedirDadosCartao } from '../checkout/paying/card-data'
import { ExluiPagamentoSelecionadoFinal2 } from '../checkout/paying/removal'
import type { Pagamento } from '../checkout/payments'
import { guard } from '../core/calls'
import { tiposPagamento } from '../core/downloaded/payment-kinds'
import { type FormaDePagamento, jsonFormasDePagamento } from '../core/downloaded/records'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { createUUID } from '../core/text'
import { chargedBy, integrationOf, kindOf } from './integrations'
import { ArmazenaJsonPagamentoTef, contaAtual, vendaAtual } from './kept'

/** Cards, among the kinds of payment forms. */
const cards: readonly number[] = [
  tiposPagamento.credito,
  tiposPagamento.debito,
  tiposPagamento.alimentacao,
  tiposPagamento.refeicao,
]

export function chamaTef(pagamento: Pagamento): void {
  const forma = jsonFormasDePagamento[pagamento.it]!
  const taker = chargedBy(forma)
  if (taker !== undefined) guard(() => charge(pagamento, forma, taker))
  else if (kindOf(forma) === undefined && cards.includes(forma.Tipo) && asksForNumbers())
    pedirDadosCartao(pagamento)
}

/** A venue that was never asked wants them. */
const asksForNumbers = (): boolean => Number(jsonConfiguracoes.PedirDadosCartao) !== 0

function charge(pagamento: Pagamento, forma: FormaDePagamento, taker: number): unknown {
  const GUIDVendaPOS = createUUID()
  pagamento.GUIDVendaPOS = GUIDVendaPOS
  try {
    ArmazenaJsonPagamentoTef()
  } catch (error) {
    // A device that can't keep a charge begins none.
    ExluiPagamentoSelecionadoFinal2(pagamento)
    throw error
  }
  const cobranca = { pagamento, forma, kind: kindOf(forma)!, Valor: pagamento.Valor }
  return integrationOf(taker)?.charge({ ...cobranca, GUIDVendaPOS, Conta: contaAtual(), Venda: vendaAtual() })
}
