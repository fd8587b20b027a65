import { expect, test, vi } from 'vitest'
import { store } from '../../core/storage'
import * as toast from '../../ui/toast'
import { anotaCarrinhoPerdido, avisaCarrinhoPerdido } from './left-cart'

const told = vi.spyOn(toast, 'toastFailure').mockReturnValue()

test.each([
  ['[{"ID":0,"Mesa":7,"Nome":"Chope","Qtde":2}]', [' 7: 2 itens não enviados\n2 Chope']],
  ['{"a":1}', []],
  ['[null]', []],
  ['3', []],
])(
  'whoever goes on after %s was left in the cart reads what is lost, and is kept out by nothing',
  (text, lost) => {
    told.mockClear()
    store('JCarrinho', text)
    anotaCarrinhoPerdido()
    avisaCarrinhoPerdido()
    expect(told.mock.calls.flat()).toEqual(lost)
  },
)
