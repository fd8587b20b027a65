// What everything on the menu costs in the way of selling at hand: counter, delivery, table or card. The price is
// written on products and promotions when that way changes, so that all steps of a sale read one field.

import { jsonProdutos, jsonProdutosPromocoes, type ProdutoPromocao } from '../core/downloaded/records'
import { stored } from '../core/storage'

type ChannelPrices = Pick<ProdutoPromocao, 'PrecoBalcao' | 'PrecoEntrega' | 'PrecoMesa' | 'PrecoCartao'>

const columns: Record<string, keyof ChannelPrices> = {
  2: 'PrecoEntrega',
  3: 'PrecoMesa',
  4: 'PrecoCartao',
}

/** How to read a price in the way of selling at hand. What has no price of its own there costs what it does at the counter. */
export function channelPrice(): (record: ChannelPrices) => number | null {
  const column = columns[stored('telaVenda') ?? ''] ?? 'PrecoBalcao'
  return (record) => record[column] ?? record.PrecoBalcao ?? null
}

function definePrecoVendaProdutosFinal(): void {
  const price = channelPrice()
  for (const product of jsonProdutos) product.Preco = price(product) ?? 0
}

function definePrecoVendaPromocoes(): void {
  const price = channelPrice()
  for (const entry of jsonProdutosPromocoes) entry.PromoPreco = price(entry)
}

/** What the prices were last written for. New lists come with the server's prices, so they count too. */
let priced: readonly unknown[] = []

/** Writes the prices of the way of selling at hand, unless they are there already. */
export function definePrecoVendaProdutos(): void {
  const wanted = [stored('telaVenda'), jsonProdutos, jsonProdutosPromocoes]
  if (wanted.every((value, index) => value === priced[index])) return
  definePrecoVendaProdutosFinal()
  definePrecoVendaPromocoes()
  priced = wanted
}
