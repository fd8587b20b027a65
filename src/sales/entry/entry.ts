// How a product enters the sale. Whatever started it, a touch, a code, a scale or a label, every product goes through
// these steps, in this order.
import { temCombo } from '../../catalogue/combos'
import { ProdutoemPromo, retornaPrecoVendaProdutoFinal } from '../../catalogue/promotions'
import { ehComanda } from '../../core/downloaded/kinds'
import { jsonProdutos, jsonProdutosPromocoes, type ProdutoPromocao } from '../../core/downloaded/records'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { callLater } from '../../core/later'
import { fomataValorNumerico, MultiplicaValorNumerico } from '../../core/money'
import { ehEntrega, ehMesaCartao } from '../../core/state'
import { state as delivery, EntregadorJaSaiu } from '../../delivery/state'
import { validaCartaoOK } from '../../door/card-check'
import { contaFechada, retMesaAtual, statusMesaFechada, temMesasAgrupadas } from '../../tables/account'
import { topForm } from '../../ui/form'
import { chamaMsgDaz } from '../../ui/message'
import { Toast } from '../../ui/toast'
import { adicionaItemCarrinho, guardaCarrinho, JCarrinho, type NovoItem } from '../cart'
import { atualizaProdutos } from '../panels/products'
import { atualizaBotoesMenuTelaVendas } from '../screen/mode-bar'
import { recarregaTelaPosItemVendido } from '../screen/screen'
import { state } from '../state'
import { ehQtdeFracao, passouQtdeMaximo } from './quantity'
import { emModoBalanca } from './weighing'

/** An order pad sells on a table or card only once one is in service. */
export const jaSelecionouMesaComanda = (): boolean => !ehComanda() || retMesaAtual() !== 0

/** Why nothing can be sold now; absent when something can. */
function refusal(): string | undefined {
  if (ehMesaCartao()) {
    if (statusMesaFechada()) return contaFechada()
    if (retMesaAtual() <= 0) return 'Selecione uma mesa primeiro!'
  }
  return EntregadorJaSaiu() ? 'Entregador já saiu, não permitido editar o pedido!' : undefined
}

/** Sells a product that was touched or typed, by its position. `AsteriscoQtde`: its quantity was given with `*`. */
export function vendeProdutoTouchFinal(it: number, AsteriscoQtde = false): void {
  if (!jaSelecionouMesaComanda() || !validaCartaoOK()) return
  const refused = jsonProdutos[it]!.ExibirCardapio ? refusal() : 'Produto não disponível para venda'
  if (jsonConfiguracoes.ComandaClube && temMesasAgrupadas())
    chamaMsgDaz(
      '',
      'Não permitido fazer vendas em mesas agrupadas no formato de clube!',
      'OK',
      'Comanda Clube',
    )
  else if (refused) Toast(refused)
  else if (ehMesaCartao() && jsonConfiguracoes.PromoterProduto && jsonProdutos[it]!.Promoter)
    callLater('DefinePromoter', it)
  else continuaVendeProdutoTouchFinal(it, AsteriscoQtde)
}

/** Goes on once it is known who promotes the product. */
export function continuaVendeProdutoTouchFinal(it: number, AsteriscoQtde = false): void {
  if (temCombo(it)) {
    state.indiceProdutoSelecionado = it
    callLater('chamaFormProdutosCombo')
  } else if (AsteriscoQtde && jsonProdutos[it]!.Pesavel !== 1) callLater('chamaTelafrmOBSQtdeComanda', it)
  else vendeProduto(it)
}

/** Sells a product in the quantity that was typed for it. */
export function vendeProduto(it: number, Obs = ''): void {
  if (!jaSelecionouMesaComanda()) return
  const { Fracionado } = jsonProdutos[it]!
  const qtde = state.qtdeTeclado
  if (!(Fracionado ?? true) && ehQtdeFracao(qtde)) {
    Toast('Produto não permite fração')
    state.qtdeTeclado = 1
    atualizaBotoesMenuTelaVendas()
  } else if (passouQtdeMaximo(it, qtde)) atualizaBotoesMenuTelaVendas()
  else if (Fracionado && !emModoBalanca() && ehQtdeFracao(qtde)) {
    // A whole one belongs here too, once the screen is there on which its parts are chosen.
    state.indiceProdutoSelecionado = it
    callLater('chamaTelaFracao')
  } else vendeItensFinal(it, qtde, 0, Obs)
}

/** With the scale mode on, the first touch chooses the product that is weighed, and another one takes it back. */
export function vendeItensFinal(it: number, qtde: number, IDFracao = 0, Obs = ''): void {
  if (!validaCartaoOK()) return
  const chosen = state.indiceProdutoBalancaselecionado
  if (!emModoBalanca() || (chosen !== -1 && chosen !== it)) vendeItensFinal3(it, qtde, IDFracao, Obs)
  else state.indiceProdutoBalancaselecionado = chosen === it ? -1 : it
  if (emModoBalanca()) atualizaProdutos()
}

/** What is sold by weight goes on the scale first. */
export function vendeItensFinal3(it: number, qtde: number, IDFracao = 0, Obs = ''): void {
  if (lacksCustomer()) Toast(noCustomer)
  else if (jsonProdutos[it]!.Pesavel === 1) callLater('pegarPesoBalanca', it, Obs)
  else vendeItensFinal4(it, qtde, IDFracao, Obs)
}

const noCustomer = 'Selecione um cliente primeiro'
const lacksCustomer = (): boolean => ehEntrega() && delivery.indiceClienteSelecionado < 0

const factorOf = (entry: ProdutoPromocao | undefined): number =>
  Number(entry?.Fator ?? entry?.FatorPadrao ?? 1) || 1

/**
 * Finds the price of this moment. A promotion may multiply the quantity; a label that carries a price, `valorEtiqueta`,
 * is sold in the quantity that the price stands for.
 */
export function vendeItensFinal4(it: number, qtde: number, IDFracao = 0, Obs = '', valorEtiqueta = 0): void {
  const product = jsonProdutos[it]!
  const IndiceEmPromo = ProdutoemPromo(it, 1)
  const inPromotion = IndiceEmPromo !== -1
  const Preco = retornaPrecoVendaProdutoFinal(IndiceEmPromo, inPromotion, product.Preco)
  const Qtde = valorEtiqueta
    ? fomataValorNumerico(valorEtiqueta / Preco, 4)
    : qtde * factorOf(jsonProdutosPromocoes[IndiceEmPromo])
  const FracaoDiferenca = valorEtiqueta
    ? fomataValorNumerico(MultiplicaValorNumerico(Qtde, Preco) - valorEtiqueta)
    : 0
  // Labels and scales come straight here.
  const refused = refusal()
  if (refused) Toast(refused)
  else if (lacksCustomer()) Toast(noCustomer)
  else if (product.ApenasPromo && !inPromotion) Toast('Não permitido!! Produto fora do horario promocional!')
  else vendeItensFinal5({ it, Qtde, Preco, Obs, IDFracao, IndiceEmPromo, FracaoDiferenca })
}

/** Puts a priced item into the cart and shows it. */
export function vendeItensFinal5(novo: NovoItem): void {
  if (!adicionaItemCarrinho(novo)) return
  recarregaTelaPosItemVendido()
  // The foot of the order pad names it, unless a dialog covers it.
  if (ehComanda() && topForm()?.modal) Toast(JCarrinho.at(-1)!.Nome, 1)
  guardaCarrinho()
}
