import { formataValor } from '../core/money'

/** What the cashier knows a payment by. */
export const nomeDoPagamento = ({ Nome, Valor }: { Nome: string; Valor: number | string }): string =>
  `${Nome} R$ ${formataValor(Valor)}`

/** What a payment is found by on a statement, where another one may have the same amount. */
export const nomeNoExtrato = (pagamento: {
  Nome: string
  Valor: number | string
  TEFNSU?: string | null
}): string =>
  [nomeDoPagamento(pagamento), pagamento.TEFNSU && `NSU ${pagamento.TEFNSU}`].filter(Boolean).join(', ')
