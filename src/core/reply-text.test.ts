import { expect, test } from 'vitest'
import { readReply } from './reply-text'

test.each([
  ['retornaX("a\\"b\\nc");', 'a"b\nc'],
  ["retornaX('it\\'s \"so\"')", 'it\'s "so"'],
  ['retornaX(12.5)', '12.5'],
  ['retornaX()', ''],
  ['retornaX("\\x41\\u003c\\q")', 'A<q'],
])('%s is one call with one text', (script, text) => {
  expect(readReply(script, ['retornaX', 'callBackEX'])).toEqual({ name: 'retornaX', text })
})

test.each(['other("x")', 'retornaX("x");alert(1)', 'retornaX(location.href)', '<html></html>', ''])(
  '%s is no answer',
  (script) => {
    expect(() => readReply(script, ['retornaX'])).toThrow('garbled')
  },
)
