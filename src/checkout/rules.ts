// Whether an amount may be paid in a form, and how it is listed: change comes out of cash alone, a house account and a
// courtesy pay no more than is missing, and what a guest at a table pays too much is offered as a tip.
import { callLater } from '../core/later'
import { fomataValorNumerico } from '../core/money'
import { ehMesaCartao } from '../core/state'
import { podeCobrar } from '../payments/charge'
import { type FormaDePagamento, jsonFormasDePagamento } from '../terminal/records'
import { jsonConfiguracoes } from '../terminal/settings'
import { Toast } from '../ui/toast'
import { calculaTotalPagamentoSelecionado, valorQueFalta } from './balance'
import { finalizaPagamentoCortesia } from './courtesy'
import { mudarTextoPagamentoParaValor } from './entry'
import { adicionaPagamento, type Pagamento } from './payments'
import { carregaPagamentoSelecionado } from './rows'
import { state } from './state'
import { verificaTemPagamentoMaiorRepique } from './tip'

/** What is about to be paid: questions are asked before it is listed. */
let chosen = { it: -1, Valor: 0 }

/** Pays an amount in a form, by its position, if the rules let it. */
export function selecionaFormaDePagamento(it: number, Valor: number): void {
  const forma = jsonFormasDePagamento[it]!
  chosen = { it, Valor }
  if (!podeCobrar(forma)) return
  const limited = forma.Tipo === 100 || (forma.Tipo === 90 && !state.emCredAssinada)
  if (limited && valorQueFalta() < Valor) Toast('Valores inaceitáveis')
  else if (forma.Tipo === 100) callLater('ChamaPesquisaCliente', 1)
  else if (forma.Tipo === 90) finalizaPagamentoCortesia()
  else payByMoney(forma, Valor)
}

function payByMoney(forma: FormaDePagamento, Valor: number): void {
  const over = withoutChange(forma, Valor)
  const staysOnPayment = ehMesaCartao() && jsonConfiguracoes.valorMaiorPagamento !== 3
  if (over > 0 && !staysOnPayment) Toast('Valores inaceitáveis (Troco somente em DINHEIRO)')
  else verificaTemPagamentoMaiorRepique(selecionaFormaDePagamentoFinal({ ValorMaior: over }))
}

/** What a payment brings beyond the bill and the change that the cash can give. */
function withoutChange({ Tipo }: FormaDePagamento, Valor: number): number {
  const { totalDinheiroTrocoDisponivel: cash, ...totals } = calculaTotalPagamentoSelecionado()
  const stillShort = fomataValorNumerico(totals.trocoPagamentoSelecionado + Valor) < 0
  if (state.emRepique || stillShort || (Tipo === 1 && !ehMesaCartao())) return 0
  return Math.max(fomataValorNumerico(totals.trocoRealPagamentoSelecionado + Valor - cash), 0)
}

/** Lists the payment that was chosen. What is paid into a house account carries its customer. */
export function selecionaFormaDePagamentoFinal(
  more: Pick<Partial<Pagamento>, 'IDOperadorCortesia' | 'MotivoCortesia' | 'ValorMaior'> = {},
): Pagamento {
  const credited = state.emCredAssinada && { ClienteAssinada: state.jsonClienteAssinada[0] }
  const pagamento = adicionaPagamento(chosen.it, chosen.Valor, { ...credited, ...more })
  mudarTextoPagamentoParaValor()
  carregaPagamentoSelecionado()
  return pagamento
}
