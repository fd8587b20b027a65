import { expect, test } from 'vitest'
import { jsonProdutos, jsonProdutosPromocoes, type Produto, replace } from '../core/downloaded/records'
import { store } from '../core/storage'
import { definePrecoVendaProdutos } from './prices'

const menu = () => {
  replace.jsonProdutos([
    { PrecoBalcao: 10, PrecoEntrega: 12, PrecoMesa: 0, PrecoCartao: null, Preco: 99 },
    { PrecoBalcao: 7, Preco: 99 },
  ] as Produto[])
  replace.jsonProdutosPromocoes([
    { IDPromocao: 1, IDProduto: 1, Aplicacao: 0, PrecoBalcao: 5, PrecoMesa: 4 },
    { IDPromocao: 1, IDProduto: 2, Aplicacao: 0 },
  ])
}

test('the way of selling decides the prices, and those of the counter stand in for the missing ones', () => {
  menu()
  const prices = Object.fromEntries(
    ['1', '2', '3', '4', '1'].map((telaVenda) => {
      store('telaVenda', telaVenda)
      definePrecoVendaProdutos()
      return [
        telaVenda,
        [jsonProdutos.map((p) => p.Preco), jsonProdutosPromocoes.map((entry) => entry.PromoPreco)],
      ]
    }),
  )
  expect(prices).toEqual({
    1: [
      [10, 7],
      [5, null],
    ],
    2: [
      [12, 7],
      [5, null],
    ],
    3: [
      [0, 7],
      [4, null],
    ],
    4: [
      [10, 7],
      [5, null],
    ],
  })
})

test('a new menu is priced again in the same way of selling', () => {
  store('telaVenda', 2)
  definePrecoVendaProdutos()
  menu()
  definePrecoVendaProdutos()
  expect(jsonProdutos[0]!.Preco).toBe(12)
})
