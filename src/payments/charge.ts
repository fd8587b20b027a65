// Charging a payment that was just listed: by its integration, or with the numbers on the slip of a card machine that
// stands by itself.

import { pedirDadosCartao } from '../checkout/paying/card-data'
import { ExluiPagamentoSelecionadoFinal2 } from '../checkout/paying/removal'
import type { Pagamento } from '../checkout/payments'
import { carregaPagamentoSelecionado } from '../checkout/screen/rows'
import { guard } from '../core/calls'
import { tiposPagamento } from '../core/downloaded/payment-kinds'
import { type FormaDePagamento, jsonFormasDePagamento } from '../core/downloaded/records'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { whenSettled } from '../core/server/doubt'
import { createUUID } from '../core/text'
import { chargedBy, integrationOf, kindOf } from './integrations'
import { assuntoDasCobrancas, contaAtual, iniciaCobranca, vendaAtual } from './kept'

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
  if (taker !== undefined)
    whenSettled(
      [assuntoDasCobrancas()],
      () => guard(() => charge(pagamento, forma, taker)),
      () => ExluiPagamentoSelecionadoFinal2(pagamento),
    )
  else if (kindOf(forma) === undefined && cards.includes(forma.Tipo) && asksForNumbers())
    pedirDadosCartao(pagamento)
}

/** A venue that was never asked wants them. */
const asksForNumbers = (): boolean => Number(jsonConfiguracoes.PedirDadosCartao) !== 0

async function charge(pagamento: Pagamento, forma: FormaDePagamento, taker: number): Promise<void> {
  const GUIDVendaPOS = createUUID()
  pagamento.GUIDVendaPOS = GUIDVendaPOS
  carregaPagamentoSelecionado()
  const { Valor } = pagamento
  const cobranca = { pagamento, forma, kind: kindOf(forma)!, Valor, Conta: contaAtual(), Venda: vendaAtual() }
  try {
    await iniciaCobranca(pagamento, taker)
  } catch (error) {
    ExluiPagamentoSelecionadoFinal2(pagamento)
    throw error
  }
  await integrationOf(taker)?.charge({ ...cobranca, GUIDVendaPOS })
}
