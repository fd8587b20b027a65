// What was sold, in one form: a rule about money that holds for an item on its account holds for a line of the cart.
import type { Vendido } from '../catalogue/amount'
import { produtoDoItem } from '../catalogue/items'
import type { ItemCarrinho } from '../core/records/items'
import { type ItemEnviado, statusMesa } from '../tables/state'
import { type Servido, servicoDoProduto } from './service'

/** Something sold, as the rules about money see it. */
export type ItemVendido = Vendido &
  Servido &
  Pick<ItemEnviado, 'ComServico' | 'StatusMesa' | 'IDSubgrupo' | 'Consumacao'>

/** A line of the cart as its account is going to hold it. */
export function comoEnviada(line: ItemCarrinho): ItemVendido {
  const { Qtde, Preco, FracaoDiferenca, jsonCombo, ProdutoConsumacao } = line
  const product = produtoDoItem(line)
  return {
    ...{ Qtde, Preco, FracaoDiferenca, jsonCombo },
    ...servicoDoProduto(product),
    ...{ ComServico: 1, StatusMesa: statusMesa.aberta },
    IDSubgrupo: product?.IDSubgrupo ?? 0,
    // What makes up for a minimum consumption doesn't count towards it.
    Consumacao: !ProdutoConsumacao && Boolean(product?.Consumacao),
  }
}
