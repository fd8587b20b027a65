import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { registerFunctions } from '../core/calls'
import { replace } from '../core/downloaded/records'
import { rights } from '../core/downloaded/rights'
import { buildForms, control } from '../ui/form'
import { chamarEntregadorAppDespachandoQRCode, defineCodigoFuncionario } from './operator-prompt'
import { authorised, defineUsuarioLogado, logar } from './operators'

const sairEntregador = vi.fn()
const codeAlone = 1

beforeAll(() => {
  registerFunctions([{ sairEntregador }])
  buildForms(document.body)
  const operador = {
    Senha: '',
    Cargo: 1,
    Promoter: false,
    ComissaoPromoter: 0,
    ComissaoPromoterPorValor: false,
  }
  replace.jsonOperadores([
    { ...operador, ID: 1, Nome: 'ANA', Codigo: 7 },
    { ...operador, ID: 2, Nome: 'BRUNO', Codigo: 25 },
  ])
})
beforeEach(() => sairEntregador.mockClear())

test.each([
  ['a driver’s badge that calls the courier app', '#E25,1', 1, true],
  ['a badge that doesn’t', '#E25,0', 1, false],
  ['a badge without an answer to that', '#E25,', 1, false],
  ['a typed code, as a whole number', '007', 0, false],
])('%s', (_, text, position, callsCourier) => {
  logar('sairEntregador' as 'defineUsuarioLogado', codeAlone, 'Entregador')
  defineCodigoFuncionario(text)
  expect(sairEntregador.mock.calls).toEqual([[position]])
  expect(chamarEntregadorAppDespachandoQRCode).toBe(callsCourier)
})

test('whoever is fetched reads what is authorised, beside the name that the code stands for', () => {
  const line = () => control('lblDescricaoTecladoNumericoModal').textContent
  const typed = control<HTMLInputElement>('txtTecladoModal')
  defineUsuarioLogado(0)
  authorised(rights.retirada, 'defineUsuarioLogado', 0)
  expect(line()).toBe('Outro operador autoriza: retirada')
  typed.value = '25'
  typed.dispatchEvent(new Event('input'))
  expect(line()).toBe('Bruno autoriza: retirada')
  defineCodigoFuncionario('25')
  expect([typed.placeholder, line()]).toEqual(['Senha', 'Bruno autoriza: retirada'])
  // What asks next who somebody is asks nobody to authorise anything.
  logar('sairEntregador' as 'defineUsuarioLogado', codeAlone, 'Entregador')
  expect(line()).toBe('')
})
