// What is sold, as the cart holds it and the server gets it: a line, and the combo that it was put together from.

import type { Flag } from '../shape'
import { flag, list, number, optional, type Read, shape, text, unchanged } from '../shape'

/** Something that may be chosen in a combo; chosen when its quantity is above 0. */
const choice = {
  IDProduto: number,
  IDSubgrupo: number,
  Nome: text,
  /** Its name on tickets. */
  NomeImpresso: optional(text),
  Qtde: number,
  Valor: number,
  /** Into how many portions the product is divided: 2 is half a portion. */
  Fator: unchanged,
  /** `Valor` is the combo's own price, and not the product's. */
  valorEspecial: (value: unknown): boolean | number | null | undefined => optional(flag)(value),
}
export const Adicional = shape(choice)
export type Adicional = Read<typeof Adicional>

export const AdicionalGrupo = shape({
  ...choice,
  /** The products of an offer that stands for a whole subgroup; they are chosen in its place. */
  ProdutosSubgrupos: optional(list(Adicional)),
})
export type AdicionalGrupo = Read<typeof AdicionalGrupo>

export const NivelCombo = shape({
  IDNivel: optional(number),
  Nome: text,
  Produtos: list(AdicionalGrupo),
})
export type NivelCombo = Read<typeof NivelCombo>

/** The combo that a line was sold with. One that came with an online order isn't of the menu. */
export const ComboVendido = shape({
  IDCombo: optional(number),
  Nome: optional(text),
  Tipo: optional(number),
  Niveis: list(NivelCombo),
})
export type ComboVendido = Read<typeof ComboVendido>

/** One line of the cart. It travels to the server whole, in these words. */
export interface ItemCarrinho {
  /** 0 for the first line of a sale, then one more than the line before. */
  ID: number
  /** Its place when it was added, from 1. */
  Item: number
  /** Where the product stands in the menu; −1 once it is no longer there. */
  readonly IndiceProduto: number
  IDProduto: number
  Nome: string
  Qtde: number
  /** The note, or several separated by commas. */
  Obs: string
  /** Above 0: shared by the lines that are the parts of one item. */
  IDFracao: number
  Adicionais: ''
  /** The price of one unit, without what its combo adds. */
  Preco: number
  DataHoraVenda: string
  /** The account that the line is booked on, and the number as it was typed. */
  Mesa: number
  MesaOriginal: number | string
  jsonCombo: ComboVendido | []
  /** 1: makes up for what a card lacks to its minimum consumption. */
  ProdutoConsumacao: 0 | 1
  /** The promotion that holds for the product, and the position of the entry that set the price; −1 for none. */
  IDPromocao: number
  IndiceEmPromo: number
  /** Taken off the line's amount, so that the parts of one item add up to its price, and a label costs what it says. */
  FracaoDiferenca: number
  tipoChamadaSelecionaMesa: number
  ImprimeValorProducao: Flag
  DestacaProdutoProducao: Flag

  // Only at tables and on cards.
  NomeMesa?: string
  NomeMesaOriginal?: string
  PromoterMesa?: Flag
  ComissaoPromoterMesa?: number
  ComissaoPromoterMesaPorValor?: Flag
  IDPromoter?: number
  ComissaoPromoter?: number
  ComissaoPromoterPorValor?: Flag
}

/** Something that was sold, as a receipt lists it. */
export interface ItemPrint extends Pick<ItemCarrinho, 'Nome' | 'Qtde' | 'IDFracao' | 'Preco'> {
  jsonCombo: ComboVendido | null
  /** What the line costs, with its combo. */
  Valor: number
  /** The server held it before it was paid. */
  Enviado: boolean
}
