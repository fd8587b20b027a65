import { expect, test } from 'vitest'
import '../../functions'
import { retornawsCancelaEntregadorAplicativoChamado } from './couriers'

test.each([
  ['1', /^Enviada solicitação/],
  ['0', /^Não é possível/],
  // Whoever reads nothing takes the courier for called off.
  ['', /^Não é possível/],
  ['[]', /^Não é possível/],
])('a courier is called off, and the app answers "%s"', (answer, told) => {
  expect(retornawsCancelaEntregadorAplicativoChamado(answer)).toMatch(told)
})
