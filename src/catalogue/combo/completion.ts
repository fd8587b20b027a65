// "Finalizar": a complete combo is sold, or takes the place of the one that it was copied from.

import { guard } from '../../core/calls'
import { jsonProdutos, type Produto } from '../../core/downloaded/records'
import { sumOf } from '../../core/money'
import type { Adicional, ItemCarrinho } from '../../core/records/items'
import { guardaCarrinho, recusaDoProduto } from '../../sales/cart'
import { vendeItensFinal5 } from '../../sales/entry/entry'
import { acertaDiferenca } from '../../sales/fractions/parts'
import { chamaTelaFracao } from '../../sales/fractions/screen'
import { recarregaTelaPosItemVendido } from '../../sales/screen/screen'
import { state as sale } from '../../sales/state'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import { chosen, retornaValorAdicionais } from '../add-ons'
import { valorDoItem } from '../amount'
import { ArrumaJsonProdutosCombos, type ComboMontado, contextoDeVenda, copiaComboVendido } from '../combos'
import { positionOf, produtoDoItem } from '../items'
import { retornaPrecoVendaProduto } from '../promotions'
import { faltaNoNivel } from './rules'
import { carregaCombosProdutos, chamaFormProdutosCombo, fecharProdutosCombo } from './screen'
import { chamaWsEditarItemCombo } from './sent-item'
import { comboAtual, state } from './state'

/** A combo without a name for tickets is no item of its own: its choices are sold in its place. */
const temNomeImpresso = ({ NomeImpresso, Nome }: Produto): boolean => (NomeImpresso ?? Nome) !== ''

/** The combo being worked on as it would be sold now. */
const comboPronto = (): ComboMontado => ArrumaJsonProdutosCombos(comboAtual())

/** A choice that is sold by itself costs what its product does, unless the combo gives it a special value. */
function precoAvulso(choice: Adicional): number {
  const it = positionOf(choice.IDProduto)
  return choice.valorEspecial || it < 0 ? choice.Valor : retornaPrecoVendaProduto(it, 2)
}

/** What one unit of the combo being worked on would cost. */
export function totalDoCombo(): number {
  const { Niveis } = comboPronto()
  if ('item' in state.chamada) return state.chamada.item.Preco + retornaValorAdicionais(Niveis)
  const it = sale.indiceProdutoSelecionado
  const product = jsonProdutos[it]!
  if (temNomeImpresso(product))
    return retornaPrecoVendaProduto(it, contextoDeVenda(it)) + retornaValorAdicionais(Niveis)
  return sumOf(chosen(Niveis), (choice) => valorDoItem({ Qtde: choice.Qtde, Preco: precoAvulso(choice) }))
}

export function finalizaVendaCombo(): void {
  if (validaVendaComboCompleta()) finalizaEdicaoProdutoCombo(comboPronto())
}

/** Whether every level has what it demands. The first one that hasn't comes into sight. */
function validaVendaComboCompleta(): boolean {
  for (const [it, nivel] of comboAtual().Niveis.entries()) {
    const falta = faltaNoNivel(nivel)
    if (!falta) continue
    carregaCombosProdutos(it)
    Toast(falta.texto)
    return false
  }
  return true
}

function finalizaEdicaoProdutoCombo(jsonCombo: ComboMontado): void {
  const { chamada } = state
  if (chamada.tipoChamadaCombo === 2) guard(() => chamaWsEditarItemCombo(chamada.item, jsonCombo))
  else if (chamada.tipoChamadaCombo === 1) {
    chamada.item.jsonCombo = jsonCombo
    acertaDiferenca(chamada.item)
    guardaCarrinho()
    fecharProdutosCombo()
    recarregaTelaPosItemVendido(0)
  } else vendeCombo(sale.indiceProdutoSelecionado, jsonCombo)
}

/** One unit, whatever quantity was typed. */
function vendeCombo(it: number, jsonCombo: ComboMontado): void {
  const product = jsonProdutos[it]!
  if (!temNomeImpresso(product)) {
    vendeItensCombeSemPrint(chosen(jsonCombo.Niveis))
    return
  }
  fecharProdutosCombo()
  if (product.Fracionado) chamaTelaFracao({ jsonCombo })
  else vendeItensFinal5({ it, Qtde: 1, Preco: retornaPrecoVendaProduto(it, 2), jsonCombo, Aplicacao: 2 })
}

/** Sells each choice as a line of its own: all of them, or none. */
function vendeItensCombeSemPrint(choices: readonly Adicional[]): void {
  const refusals = choices.flatMap((choice) => {
    const product = produtoDoItem(choice)
    return product ? (recusaDoProduto(product) ?? []) : `${choice.Nome} não encontrado!`
  })
  if (refusals.length) {
    Toast(refusals.join('\n'))
    return
  }
  fecharProdutosCombo()
  for (const choice of choices) {
    const it = positionOf(choice.IDProduto)
    vendeItensFinal5({ it, Qtde: choice.Qtde, Preco: precoAvulso(choice), Aplicacao: 2 })
  }
}

/** Opens the combo of a line of the cart. */
export function editaComboDoCarrinho(item: ItemCarrinho): void {
  if (item.tipoChamadaSelecionaMesa > 0) chamaMsgDaz('Não Permitido editar combos integrados!')
  else if ('Niveis' in item.jsonCombo) {
    copiaComboVendido(item.jsonCombo)
    guard(() => chamaFormProdutosCombo({ tipoChamadaCombo: 1, item }))
  }
}
