// The items of an order from a guest's phone, as the cart takes them.

import { retornaIndiceProdutoPesquisa } from '../../catalogue/codes'
import { jsonProdutos, type Produto } from '../../core/downloaded/records'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import type { ComboVendido } from '../../core/records/items'
import type { NovoItem } from '../../sales/cart'
import { diferencaDaFracao, retornaIDFracaoUsar } from '../../sales/fractions/parts'
import type { AdicionalPlavio, ItemPlavio } from './order-text'

const positionByCode = (code: string): number => retornaIndiceProdutoPesquisa(code, true)

export const produtoDoCodigo = (code: string): Produto | undefined => jsonProdutos[positionByCode(code)]

const priceColumns = ['Preco', 'PrecoMesa', 'PrecoCartao', 'PrecoEntrega'].flatMap((name) => [
  name === 'Preco' ? 'PrecoBalcao' : name,
  ...[2, 3, 4].map((level) => name + level),
])

/** The add-ons of an item as a combo of one level, in the words that the server has for those of the menu. */
function montaJsonComboSelecionadoPlavio(
  IDProduto: number,
  adicionais: readonly AdicionalPlavio[],
): ComboVendido {
  const { IDParceiro } = jsonConfiguracoes
  const unbounded = { IDParceiro, IDComboNivel: 0, Maximo: 0, Minimo: 0, Ordem: 0 }
  const Produtos = adicionais.map(({ Adicional, Valor, Quantidade, Fator }) => {
    const { ID, IDSubgrupo, Nome } = produtoDoCodigo(Adicional)!
    return {
      ...unbounded,
      ...Object.fromEntries(priceColumns.map((column) => [column, Valor])),
      Agrupado: 0,
      Inicial: 0,
      IDProduto: ID,
      IDSubgrupo,
      Nome,
      NomeCardapioDigital: Nome,
      NomeImpresso: Nome,
      Valor,
      valorEspecial: Valor,
      ProdutosSubgrupos: [],
      Qtde: Quantidade,
      Fator,
    }
  })
  const nivel = { ...unbounded, Deletado: false, ID: 0, IDCombo: 0, Nome: 'Nivel Unico', Produtos }
  const combo = { APartirDe: 0, Deletado: false, IDCombo: 0, IDParceiro, IDProduto, IDProduto1: IDProduto }
  return { ...combo, Nome: 'COMBO Plavio Mesa', Tipo: 0, Niveis: [nivel] }
}

const novoItem = ({ Produto, Quantidade, PrecoVenda, OBS, IDFracao, Adicionais }: ItemPlavio): NovoItem => ({
  it: positionByCode(Produto),
  Qtde: Quantidade,
  Preco: PrecoVenda,
  Obs: OBS,
  IDFracao,
  jsonCombo: Adicionais.length
    ? montaJsonComboSelecionadoPlavio(produtoDoCodigo(Produto)!.ID, Adicionais)
    : undefined,
  tipoChamadaSelecionaMesa: 1,
})

/** What is sold as one: an item, or the parts that one was put together from. */
function inteiros(itens: readonly ItemPlavio[]): ItemPlavio[][] {
  const wholes = new Map<unknown, ItemPlavio[]>()
  for (const item of itens) {
    const key = item.IDFracao || item
    wholes.set(key, [...(wholes.get(key) ?? []), item])
  }
  return [...wholes.values()]
}

/** The items as the cart takes them, at the prices that they carry. */
export function itensDoPedido(itens: readonly ItemPlavio[]): NovoItem[] {
  // The online menu numbers its halves without knowing those that the table has.
  const fractionsBefore = retornaIDFracaoUsar() - 1
  return inteiros(itens).flatMap((whole) => {
    const parts = whole.map(novoItem)
    const FracaoDiferenca = diferencaDaFracao(parts.map((part) => ({ ...part, PrecoVenda: part.Preco })))
    return parts.map((part, place) => ({
      ...part,
      IDFracao: part.IDFracao && part.IDFracao + fractionsBefore,
      FracaoDiferenca: place === parts.length - 1 ? FracaoDiferenca : 0,
    }))
  })
}
