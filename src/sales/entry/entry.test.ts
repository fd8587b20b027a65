import { beforeEach, expect, test } from 'vitest'
import { registerFunctions } from '../../core/calls'
import { defineLeiaute } from '../../core/downloaded/kinds'
import { jsonProdutos, type Produto, replace } from '../../core/downloaded/records'
import { replaceVenueSettings } from '../../core/downloaded/settings'
import { modules } from '../../functions'
import { type ItemEnviado, state as tables } from '../../tables/state'
import { buildForms } from '../../ui/form'
import { JCarrinho } from '../cart'
import { state } from '../state'
import { valorDoItem } from '../totals'
import { vendeItensFinal4, vendeProdutoTouchFinal } from './entry'
import { defineVendaQuantidade } from './quantity'

registerFunctions(modules)
buildForms(document.body)

const [plain, limited, paused, offMenu, happyHour, weighed, promoted, shared, composed] = [
  ...Array(9).keys(),
] as [number, number, number, number, number, number, number, number, number]

beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('telaVenda', '1')
  document.getElementById('toastme')?.remove()
  JCarrinho.length = 0
  Object.assign(state, { qtdeTeclado: 1, indiceProdutoBalancaselecionado: -1 })
  tables.jsonMovimentacao = []
  defineLeiaute(1)
  replaceVenueSettings({ IDParceiro: 1, PromoterProduto: true })
  const more: Partial<Produto>[] = [
    {},
    { QtdeMaximaVenda: 3 },
    { Pausado: true },
    { ExibirCardapio: false },
    { ApenasPromo: true },
    { Pesavel: 1, QtdeMaximaVenda: 1, Fracionado: null },
    { Promoter: true },
    { Fracionado: true },
    {},
  ]
  replace.jsonProdutos(
    more.map(
      (fields, ID) =>
        ({ ID, Nome: `P${ID}`, Preco: 10, ExibirCardapio: true, Fracionado: false, ...fields }) as Produto,
    ),
  )
  replace.jsonPromocoes([])
  replace.jsonProdutosPromocoes([])
  replace.jsonCombos([{ IDCombo: 1, IDProduto: composed, Nome: '' }])
  replace.jsonCombosNiveis([{ ID: 1, IDCombo: 1, Nome: '', Minimo: 0, Maximo: 0 }])
})

const said = () => document.getElementById('toastme')?.textContent
const sold = () => JCarrinho.map(({ IDProduto, Qtde, Preco }) => `${Qtde} P${IDProduto} ${Preco}`)

test.each<[string, number, string, string | undefined]>([
  ['a whole number', plain, '2', undefined],
  ['half of what is sold whole', plain, '1,5', 'Produto não permite fração'],
  ['as many as allowed', limited, '3', undefined],
  ['more than allowed', limited, '4', 'Permitido máximo 3 unidades!'],
  ['a paused product', paused, '1', 'Produto P2 pausado!'],
  ['what left the menu', offMenu, '1', 'Produto não disponível para venda'],
  ['outside its promotion', happyHour, '1', 'Não permitido!! Produto fora do horario promocional!'],
  ['what has to be weighed', weighed, '1,5', 'Pesagem: ainda não disponível neste terminal'],
  ['something whole that may be shared', shared, '1', undefined],
  ['a share of something', shared, '0,5', 'Venda fracionada: ainda não disponível neste terminal'],
  ['a combo', composed, '1', 'Montagem do combo: ainda não disponível neste terminal'],
])('selling %s', (_name, it, quantity, refusal) => {
  defineVendaQuantidade(quantity)
  vendeProdutoTouchFinal(it)
  expect(said()).toBe(refusal)
  expect(sold()).toEqual(refusal ? [] : [`${quantity} P${it} 10`])
})

test('a refused quantity stays to be corrected, a share of something whole goes back to one', () => {
  defineVendaQuantidade('4')
  vendeProdutoTouchFinal(limited)
  expect(state.qtdeTeclado).toBe(4)
  defineVendaQuantidade('1,5')
  vendeProdutoTouchFinal(plain)
  expect(state.qtdeTeclado).toBe(1)
})

test('a table is asked for before the promoter is, and a closed bill takes nothing more', () => {
  localStorage.setItem('telaVenda', '3')
  vendeProdutoTouchFinal(promoted)
  expect(said()).toBe('Selecione uma mesa primeiro!')
  localStorage.setItem('MesaAtual', '12')
  tables.jsonMovimentacao = [{ Mesa: 12, StatusMesa: 2 } as ItemEnviado]
  vendeProdutoTouchFinal(promoted)
  expect(said()).toBe('Mesa fechada, use a função de reabertura se necessário!')
  // Nor do labels get past it.
  vendeItensFinal4(weighed, 1)
  expect(sold()).toEqual([])
  tables.jsonMovimentacao = []
  vendeProdutoTouchFinal(promoted)
  expect(said()).toMatch('Escolha do promoter')
  expect(sold()).toEqual([])
})

test('a promotion sets the price and may double what is sold', () => {
  replace.jsonPromocoes([{ ID: 7 }])
  replace.jsonProdutosPromocoes([
    { IDPromocao: 7, IDProduto: happyHour, Aplicacao: 1, PromoPreco: 6, Fator: null, FatorPadrao: 2 },
  ])
  defineVendaQuantidade('3')
  vendeProdutoTouchFinal(happyHour)
  expect(sold()).toEqual(['6 P4 6'])
  expect(JCarrinho).toMatchObject([{ IDPromocao: 7, IndiceEmPromo: 0 }])
})

test.each([
  [10, 12.34, '1.234 P5 10'],
  // Four decimals of the weight are worth a cent and more.
  [189.9, 12.35, '0.065 P5 189.9'],
])('at %d a kilogram, goods labelled %d cost just that', (Preco, price, line) => {
  jsonProdutos[weighed]!.Preco = Preco
  vendeItensFinal4(weighed, 0, 0, '', price)
  expect(sold()).toEqual([line])
  expect(valorDoItem(JCarrinho[0]!)).toBe(price)
})

test('with the scale mode on, the first touch chooses what is weighed, and another product is sold', () => {
  localStorage.setItem('telaVenda', '3')
  localStorage.setItem('MesaAtual', '12')
  localStorage.setItem('modoBalanca', '1')
  vendeProdutoTouchFinal(weighed)
  expect(state.indiceProdutoBalancaselecionado).toBe(weighed)
  vendeProdutoTouchFinal(plain)
  expect(sold()).toEqual(['1 P0 10'])
  vendeProdutoTouchFinal(weighed)
  expect(state.indiceProdutoBalancaselecionado).toBe(-1)
})

test.each([
  ['', 1, '1 X'],
  ['2', 2, '2 X'],
  ['1,5', 1.5, '1,500 X'],
  ['100000', 100_000, '100000 X'],
  ['100000,5', 1, '1 X'],
  ['0', 1, '1 X'],
  ['-2', 1, '1 X'],
  ['dois', 1, '1 X'],
])('the quantity typed as "%s" is %d', (typed, quantity, label) => {
  defineVendaQuantidade(typed)
  expect(state.qtdeTeclado).toBe(quantity)
  expect(document.getElementById('hbVendasTipos')!.textContent!.trim()).toBe(label)
})
