// What the receipt of a paid table or card lists: the items that were sent, and those that were still in the cart.

import { produtoDoItem } from '../../catalogue/items'
import { fomataValorNumerico } from '../../core/money'
import type { ComboVendido, ItemCarrinho } from '../../core/records/items'
import { ehMesaCartao } from '../../core/state'
import { JCarrinho } from '../../sales/cart'
import { type Share, shareOfLine, shareOfSent } from '../../sales/totals'
import { jsonMesaMovimentacao } from '../account'
import type { ItemEnviado } from '../state'

export interface ItemPrint {
  Nome: string
  Qtde: number
  Obs: string
  IDFracao: number
  Preco: number
  jsonCombo: ComboVendido | null
  /** Whether the service charge applies to it, and what it comes to. */
  Servico: boolean
  ValorCobradoServico: number
}

/** The items of the account that was paid last: its receipt is printed when the sale is over. */
export let jsonItensPrint: ItemPrint[] = []

function lineOf(item: ItemEnviado | ItemCarrinho, { amount, service }: Share): ItemPrint {
  const { Nome, Qtde, Obs, IDFracao, Preco, jsonCombo } = item
  return {
    Nome,
    Qtde,
    Obs,
    IDFracao,
    Preco,
    jsonCombo: jsonCombo && 'Niveis' in jsonCombo ? jsonCombo : null,
    Servico: service > 0,
    ValorCobradoServico: fomataValorNumerico((amount / 100) * service),
  }
}

/** Keeps the items of the account that is being paid, before the sale is cleared. */
export function adicionaItensPrintMesaCartao(): void {
  if (!ehMesaCartao()) return
  jsonItensPrint = [
    ...jsonMesaMovimentacao().map((item) => lineOf(item, shareOfSent(item))),
    ...JCarrinho.map((item) => ({
      ...lineOf(item, shareOfLine(item)),
      Nome: produtoDoItem(item)?.Nome ?? item.Nome,
    })),
  ]
}
