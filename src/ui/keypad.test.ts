import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { registerFunctions, runActions } from '../core/calls'
import type { Name } from '../core/names'
import { asked } from './answer'
import { buildForms, control, isShown } from './form'
import * as keyboard from './keyboard'
import * as keypad from './keypad'
import { keypadFor } from './keypad-for'
import { dispatchKeys } from './keys'
import * as touch from './touch'

const { chamaTecladoNumericoModal, frmTecladoNumericoModal } = keypad
const answers = { quantidade: vi.fn(), codigo: vi.fn(), documento: vi.fn(), nome: vi.fn() }
const closed = vi.fn()
const named = (name: keyof typeof answers | '') => name as 'colocaTextoModal'

const ask = (
  name: keyof typeof answers,
  ...rest: [string?, (Name | '')?, (string | number)?, (Name | '')?, number?]
) => chamaTecladoNumericoModal(named(name), ...rest)
const text = () => control<HTMLInputElement>('txtTecladoModal').value
const press = (...labels: string[]) => {
  for (const label of labels)
    document.querySelector<HTMLElement>(`dialog[open] .keys [aria-label="${label}"]`)!.click()
}

beforeAll(() => {
  registerFunctions([keyboard, keypad, answers])
  keypadFor({ answer: named('documento'), title: 'Documento', maximum: 3, onClose: closed })
  keypadFor({
    answer: named('codigo'),
    staysOpen: true,
    describe: (codigo) => (codigo === '25' ? 'Maria' : ''),
  })
  buildForms(document.body)
  runActions(document)
  dispatchKeys(window)
})
beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  keypad.fechaTecladoModal()
  vi.runAllTimers()
  vi.clearAllMocks()
})

test('what the keys type goes to the answer once the dialog is gone, so that it may ask again', () => {
  answers.quantidade.mockImplementationOnce(() => ask('quantidade', 'Quantidade'))
  ask('quantidade', 'Quantidade', '', 1)
  press('2', ',', '5', '0', 'Apagar')
  expect(text()).toBe('12,5')
  press('OK')
  expect(isShown(frmTecladoNumericoModal)).toBe(false)
  vi.runAllTimers()
  expect(answers.quantidade).toHaveBeenCalledExactlyOnceWith('12,5')
  expect(isShown(frmTecladoNumericoModal)).toBe(true)
  expect(text()).toBe('')
})
