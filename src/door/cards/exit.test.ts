import { expect, test } from 'vitest'
import type { Call } from '../../core/server/link'
import { counter, prepareSales } from '../../sales/testing'
import { control } from '../../ui/form'
import { retornachamaselecionarCartaoSaida } from './exit'

prepareSales()

/** What the exit says of card 5, which nobody has handed out at a door. */
function verdict(Recebido: boolean): string {
  const gerado = JSON.stringify([{ IDGerado: 1, EmUso: true, Recebido, Bloqueado: false }])
  retornachamaselecionarCartaoSaida(`[]|qbr|[]|qbr|${gerado}|qbr|[]`, {
    Parametros: { Mesa: '5' },
  } as unknown as Call)
  return control('lblSaidaCartao').className
}

test('without a door, a paid card lets one guest out, and again once it was paid anew', () => {
  counter([], { GerarCartoes: true })
  localStorage.setItem('telaVenda', '4')
  expect([true, true, false, true].map(verdict)).toEqual(['allowed', 'unconsumed', 'unconsumed', 'allowed'])
})
