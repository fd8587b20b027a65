import { beforeAll, expect, test } from 'vitest'
import { prepareTestPage, readShownShortMessage, startCounterSale } from '../../sales/testing'
import { getGuestCardData } from '../state'
import { cartaoGeradoOK, retornaretornaStatusMesaFinal } from './generated'

beforeAll(prepareTestPage)

test.each<[string, cards: object[], refusal: string | undefined]>([
  ['is blocked', [{ Cartao: 57, Bloqueado: true }], 'Cartão BLOQUEADO'],
  [
    'is grouped with a blocked card',
    [{ Cartao: 57 }, { Cartao: 58, Bloqueado: true }],
    'Cartão 58 BLOQUEADO',
  ],
  ['was only blocked earlier', [{}, { Bloqueado: true }], undefined],
])('for a guest card that %s, the right refusal is shown, or none', (_, cards, refusal) => {
  startCounterSale([], { GerarCartoes: true })
  localStorage.setItem('telaVenda', '4')
  getGuestCardData(57).jsonCartaoGerado = retornaretornaStatusMesaFinal(JSON.stringify(cards))
  expect([cartaoGeradoOK(57), readShownShortMessage()]).toEqual([!refusal, refusal])
})
