import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { registerFunctions } from '../../core/calls'
import { modules } from '../../functions'
import { buildForms, control, showForm } from '../../ui/form'
import { dispatchKeys } from '../../ui/input/keys'
import { frmVendas } from '../screen/screen'
import { state } from '../state'

beforeAll(() => {
  // happy-dom has no layers.
  HTMLElement.prototype.showPopover ??= () => {}
  registerFunctions(modules)
  buildForms(document.body)
  dispatchKeys(window)
  // Without the steps that its show begins with.
  showForm({ ...frmVendas, onShow: undefined })
})
beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  localStorage.setItem('telaVenda', '4')
  localStorage.setItem('modoBalanca', '1')
  state.indiceProdutoBalancaselecionado = 0
})
afterEach(() => {
  vi.clearAllTimers()
  document.getElementById('frmBloqueio')?.remove()
})

const type = (keys: readonly string[], id = 'hbVendasMenu') => {
  for (const key of keys)
    control(id).dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
}
const opened = () => localStorage.getItem('MesaAtualProvisoria')

test('a card reader is understood whatever has the focus', () => {
  type([...';123?', 'Enter'])
  expect(opened()).toBe('123')
})

test('a hand that types in the search is no card reader', () => {
  type([...'123', 'Enter'], 'txtVendasProcura')
  expect(opened()).toBeNull()
})

test('what isn’t ended within a second was no card', () => {
  type(['9'])
  vi.advanceTimersByTime(1000)
  type([...'12', 'Enter'])
  expect(opened()).toBe('12')
})

test('a card waits for a product', () => {
  state.indiceProdutoBalancaselecionado = -1
  type([...'12', 'Enter'])
  expect(opened()).toBeNull()
  expect(control('toastme').textContent).toBe('Selecione um produto primeiro')
})
