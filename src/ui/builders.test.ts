import { expect, test } from 'vitest'
import { MenuVertical, montaHeader1LinhaPadrao } from './builders'
import { action, draw } from './html'

const touches = () =>
  [...document.querySelectorAll<HTMLElement>('button')].map(({ dataset }) => [dataset.action, dataset.args])
const close = 'fecharPainelGeral'

test.each([
  ['a picture', montaHeader1LinhaPadrao('imagens/pizza.png', 'Pizza', close), [[close, '[]']]],
  [
    'a touch for a picture that it lacks',
    montaHeader1LinhaPadrao('', 'Pizza', close, undefined, 'fecharPainelGeral'),
    [[close, '[]']],
  ],
  ['no way out', montaHeader1LinhaPadrao('', 'Pizza', close, ''), []],
  [
    'a touch that takes arguments',
    montaHeader1LinhaPadrao('', 'Pizza', action('rolaLista', 'lista', 3)),
    [['rolaLista', '["lista",3]']],
  ],
])('the touches of a header with %s', (_, header, expected) => {
  draw(document.body, header)
  expect(touches()).toEqual(expected)
})

test('a text of the menu stays a text', () => {
  const name = '<img src=x onerror=alert(1)>'
  draw(document.body, [
    montaHeader1LinhaPadrao('', name, close),
    MenuVertical('red"onclick="x', 'data:a"b', name, close),
  ])
  expect(document.querySelector('h1')!.textContent).toBe(name)
  expect(document.querySelector('.grow')!.textContent).toBe(name)
  expect(document.querySelector('[onclick], [onerror]')).toBeNull()
})
