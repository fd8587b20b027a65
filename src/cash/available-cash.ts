// The cash that can be taken out of the drawer: what came in for sales and hasn't been taken out yet. The change that
// the session was opened with is counted apart.
import { ehDinheiro } from '../core/downloaded/payment-kinds'
import { type FormaDePagamento, jsonFormasDePagamento } from '../core/downloaded/records'
import { cdbl2, fomataValorNumerico, sumOf } from '../core/money'
import { lists } from '../core/records/store'
import { pagamentosValidos } from './session'

export interface FormaSangria extends FormaDePagamento {
  Disponivel: number
}

/** The payment forms that put cash into the drawer, each with what is there of it. */
export function carregaPagamentosSangria(): FormaSangria[] {
  const pagamentos = pagamentosValidos()
  return jsonFormasDePagamento.filter(ehDinheiro).map((forma) => {
    const came = total(pagamentos, forma)
    const went = total(lists.jsonSangria, forma)
    return { ...forma, Disponivel: Math.max(0, fomataValorNumerico(came - went)) }
  })
}

interface Movimento {
  IDFormaPagamento: number
  Valor: number | string
  Cancelado?: boolean
}
const total = (movimentos: readonly Movimento[], { ID }: FormaDePagamento): number =>
  sumOf(movimentos, ({ IDFormaPagamento, Cancelado, Valor }) =>
    IDFormaPagamento === ID && !Cancelado ? cdbl2(Valor) : 0,
  )
