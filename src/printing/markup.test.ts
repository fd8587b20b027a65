import { expect, test } from 'vitest'
import { GavetaFinal } from '../device/print-tags'
import { fixoLista, fli, fliBordaCantos, fliFundoPreto, fliPOS, fliQR, formataTextoFixo } from './markup'

const nineWords = 'Café com leite, pão na chapa e um suco natural'

test.each([
  ['plain', fli('Café'), '<n>Café</n>|qbr|'],
  ['large, never bold', fli('Café', true, true, true), '<e>Café</e>|qbr|'],
  ['bold', fli('Café', false, true, true), '<n><b>Café</b></n>|qbr|'],
  ['goes on in its line', fli('Op: ', false, false), '<n>Op: </n>'],
  ['empty', fli('', true), '<n></n>|qbr|'],
  ['wrapped', fli(nineWords), '<n>Café com leite, pão na chapa e um suco</n>|qbr|<n>natural</n>|qbr|'],
  [
    'wrapped without its first end',
    fli(nineWords, false, false),
    '<n>Café com leite, pão na chapa e um suco</n><n>natural</n>|qbr|',
  ],
  ['white on black', fliFundoPreto('Balcão - 57'), '<f>Balcão - 57         </f>|qbr|'],
  ['a black line', fliFundoPreto(''), `<f>${' '.repeat(20)}</f>|qbr|`],
  ['a code', fliQR('http://a|b'), '<ce><qrcode>http://a|b</qrcode></ce>|qbr|'],
  ['a barcode', fli(789, true, false, false, false, 0, 2), '<ce><code128>789</code128></ce>|qbr|'],
  ['on a terminal', fliPOS('Café', false, true, true) + fliPOS(''), '<n><rd><b>Café</b></rd></n>|qbr||qbr|'],
  ['a box', fliBordaCantos() + fliBordaCantos(11), '<brdc>|qbr|</brdc>|qbr|'],
  ['a name that would open the drawer', fli('Zé <3</n><g></g>'), '<n>Zé <3(/n>(g>(/g></n>|qbr|'],
  ['the drawer', GavetaFinal() + GavetaFinal(false), '<g></g>|qbr|<g></g>'],
])('%s', (_, written, expected) => {
  expect(written).toBe(expected)
})

test.each([
  ['inconstitucionalissimamente', 20, ['inconstitucionalissi', 'mamente']],
  ['suco cana  gelo', 9, ['suco cana', 'gelo']],
  ['suco  cana gelo', 10, ['suco  cana', 'gelo']],
  ['sem|qbr|gelo', 40, ['sem', 'gelo']],
])('%s in %i columns', (text, width, lines) => {
  expect(fixoLista(text, width)).toEqual(lines)
})

test.each([
  [1, 'Pão       '],
  [2, '   Pão'],
  [3, '       Pão'],
])('a text on a fixed width, aligned %i', (alignment, short) => {
  expect(formataTextoFixo('Pão', 10, alignment)).toBe(short)
  expect(formataTextoFixo('Pão na chapa', 10, alignment)).toBe('Pão na cha')
})
