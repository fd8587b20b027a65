import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Acesso, type Operador, replace } from '../core/downloaded/records'
import * as toast from '../ui/toast'
import { acessoOK, defineUsuarioLogado, encontraUsuarioLogado, indiceUsuarioLogado } from './operators'

const operador = (ID: number, Codigo: number, Cargo: number): Operador => ({
  ID,
  Codigo,
  Cargo,
  Nome: `OPERADOR ${ID}`,
  Senha: '',
  Promoter: false,
  ComissaoPromoter: 0,
  ComissaoPromoterPorValor: false,
})
const acesso = (Cargo: number, ID: number, Visualizar: boolean): Acesso => ({
  Cargo,
  ID,
  Visualizar,
  Incluir: false,
  Gravar: false,
  Excluir: false,
})

const [gerente, garcom, master, nobody] = [0, 1, 2, -1]

beforeEach(() => {
  replace.jsonOperadores([operador(7, 10, 1), operador(8, 20, 2), operador(9, 4726, 2)])
  replace.JsonAcessosUsuario([
    acesso(1, 43, true),
    acesso(1, 43, false),
    acesso(2, 43, false),
    acesso(2, 43, true),
  ])
})

afterEach(() => {
  vi.restoreAllMocks()
})

test.each([
  ['a right that the role holds: the first row decides', 43, gerente, true, false],
  ['a right that the role is refused: the first row decides', 43, garcom, false, true],
  ['a right that the role has no row for', 56, gerente, false, true],
  ['any right, for the master operator', -1, master, true, false],
  ['nobody logged in', 43, nobody, false, false],
])('%s', (_, tela, it, allowed, told) => {
  const Toast = vi.spyOn(toast, 'Toast').mockReturnValue()
  expect(acessoOK(tela, true, it)).toBe(allowed)
  expect(Toast.mock.calls).toEqual(told ? [['Acesso Negado']] : [])
})

test('the operator at work stays the same one when the list is replaced', () => {
  defineUsuarioLogado(garcom)
  replace.jsonOperadores([operador(8, 20, 2)])
  encontraUsuarioLogado()
  expect(indiceUsuarioLogado).toBe(0)
  replace.jsonOperadores([])
  encontraUsuarioLogado()
  expect(indiceUsuarioLogado).toBe(-1)
})
