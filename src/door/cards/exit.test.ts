import { expect, test } from 'vitest'
import type { Call } from '../../core/server/link'
import { counter, prepareSales } from '../../sales/testing'
import { control } from '../../ui/form'
import { retornachamaselecionarCartaoSaida } from './exit'

prepareSales()

/** What the exit says of card 5, which nobody has handed out at a door. */
function verdict(Recebido: boolean, IDGerado = 1): string {
  const gerado = JSON.stringify([{ IDGerado, EmUso: true, Recebido, Bloqueado: false }])
  retornachamaselecionarCartaoSaida(`[]|qbr|[]|qbr|${gerado}|qbr|[]`, {
    Parametros: { Mesa: '5' },
  } as unknown as Call)
  return control('lblSaidaCartao').className
}

test('without a door, a paid card lets one guest out, and again once it was paid anew', () => {
  counter([], { GerarCartoes: true })
  localStorage.setItem('telaVenda', '4')
  const verdicts = [true, true, false, true].map((Recebido) => verdict(Recebido))
  expect(verdicts).toEqual(['allowed', 'unconsumed', 'unconsumed', 'allowed'])
  // For the party of the same evening the cards were made anew.
  expect(verdict(true, 2)).toBe('allowed')
})
