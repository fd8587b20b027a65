import { beforeAll, beforeEach, expect, test } from 'vitest'
import { type Produto, replace } from '../../core/downloaded/records'
import { replaceTerminalSettings } from '../../core/downloaded/settings'
import { defineLeiaute } from '../../core/downloaded/terminal-kind'
import { buildForms } from '../../ui/form'
import { chamaTelaBuscaProdutos, jsonProdutosPesquisados } from './search'

const product = (IDExterno: number, Nome: string, offered: Partial<Produto>) =>
  ({
    ID: IDExterno,
    IDExterno,
    Nome,
    Subgrupo: 'Bar',
    PrecoBalcao: 5,
    ExibirCardapio: 1,
    ...offered,
  }) as Produto

beforeAll(() => buildForms(document.body))
beforeEach(() => {
  replaceTerminalSettings({ PDV: true })
  replace.jsonProdutos([
    product(1, 'Chope claro', { ExibirVenda: 1, ExibirComanda: 1 }),
    product(2, 'Chope do caixa', { ExibirVenda: 1 }),
    product(3, 'Chope da comanda', { ExibirComanda: 1 }),
    product(4, 'Chope acabado', { ExibirCardapio: 0, ExibirVenda: 1, ExibirComanda: 1 }),
  ])
  replace.jsonProdutosCodigosBarra([{ CodigoBarra: 'ABC', IDExterno: 4 }])
})

const register = 1
const orderPad = 2
test.each([
  ['a cash register', register, '', [1, 2, 3, 4]],
  ['an order pad', orderPad, '', [1, 3]],
  ['a cash register', register, 'CHOPE', [1, 2]],
  ['an order pad', orderPad, 'chope', [1, 3]],
  ['a cash register', register, '3', [3]],
  ['an order pad', orderPad, 'abc', [4]],
])('%s (layout %i) finds by "%s" %j', (_where, layout, text, found) => {
  defineLeiaute(layout)
  chamaTelaBuscaProdutos(text)
  expect(jsonProdutosPesquisados.map((product) => product.IDExterno)).toEqual(found)
})
