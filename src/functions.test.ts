import { expect, test } from 'vitest'
import { isName } from './core/calls'
import { preparePage } from './page'
import { form } from './ui/form'
import { html } from './ui/html'

test('the page starts: no module runs another while it loads, and no name or id stands twice', () => {
  preparePage()
  const ids = [...document.querySelectorAll('[id]')].map(({ id }) => id)
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([])
  expect(isName('reiniciaAplicativo')).toBe(true)
})

test('a second entry under one name is refused', () => {
  expect(() => form({ id: 'frmLogin', layout: () => html`` })).toThrow('frmLogin')
})
