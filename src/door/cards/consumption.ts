// The most and the least that the holder of a card consumes: its limit, and its minimum consumption.
import { retornaIndiceProdutoPesquisa } from '../../catalogue/codes'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { fomataValorNumerico as round, sumOf } from '../../core/money'
import { cancelaUltimoItenVenda } from '../../sales/cancel'
import { JCarrinho } from '../../sales/cart'
import { vendeItensFinal5 } from '../../sales/entry/entry'
import { totaisDaConta } from '../../sales/totals'
import { retMesaAtual } from '../../tables/account'
import { msgKiv } from '../../ui/dialogs/message'
import { html } from '../../ui/html'
import { amountLine } from '../../ui/parts'
import { jsonCartaoPortaria } from '../state'

/** The code of the product that what is missing of a minimum consumption is sold as, a real a unit. */
const shortfallCode = 998

/** Cards that are grouped share what their registrations allow and demand. */
const shared = (field: 'Limite' | 'ValorConsumacao'): number =>
  round(sumOf(jsonCartaoPortaria(), (registration) => Math.max(registration[field] || 0, 0)))

function totalOfCard(): number {
  const { subtotal, service } = totaisDaConta()
  return round(round(subtotal) + round(service))
}

export const passouDoLimite = (): boolean => shared('Limite') > 0 && totalOfCard() > shared('Limite')

/** Whether the card stays within its limit; by how much it doesn't is told. */
export function validaLimiteCartao(): boolean {
  if (!passouDoLimite()) return true
  const [limit, total] = [shared('Limite'), totalOfCard()]
  msgKiv(html`<p><b>Ultrapassou o Limite!</b></p>
    ${amountLine('Limite: R$', limit)}${amountLine('Total: R$', total)}${amountLine('Excedeu: R$', total - limit)}`)
  return false
}

/** What the card lacks to its minimum consumption; 0 once the cart makes up for it. */
export function totalDifConsumacao(): number {
  if (JCarrinho.some(({ ProdutoConsumacao }) => ProdutoConsumacao)) return 0
  return Math.max(round(shared('ValorConsumacao') - round(totaisDaConta().consumption)), 0)
}

/** Sells what the card lacks to its minimum consumption. Whether the card may be paid. */
export function validaConsumacaoCartao(): boolean {
  const missing = totalDifConsumacao()
  // The payment refuses a cart with lines of other cards, and the line would be sent along with those.
  return !missing || JCarrinho.some(({ Mesa }) => Mesa !== retMesaAtual()) || vendeProdutoConsumacao(missing)
}

function vendeProdutoConsumacao(missing: number): boolean {
  const it = retornaIndiceProdutoPesquisa(shortfallCode, true)
  if (it < 0) msgKiv(`Produto ${shortfallCode} de consumacao minima não cadastrado!`)
  else vendeItensFinal5({ it, Qtde: missing, Preco: 1, ProdutoConsumacao: 1 })
  // A paused product isn't sold.
  return Boolean(JCarrinho.at(-1)?.ProdutoConsumacao)
}

/** Takes back what was sold on the way to a payment that wasn't made: the guest may go on drinking. */
export function ExcluiProdutoConsumacao(): void {
  const last = JCarrinho.at(-1)
  if (jsonConfiguracoes.Portaria && last?.IndiceProduto === retornaIndiceProdutoPesquisa(shortfallCode, true))
    cancelaUltimoItenVenda(1)
}
