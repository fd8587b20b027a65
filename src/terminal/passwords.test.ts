import { expect, test } from 'vitest'
import { hashPassword, isPassword } from './passwords'

test('a password is kept as a salted hash and recognised as a whole number', () => {
  const kept = hashPassword(42)
  expect(kept).not.toBe(hashPassword(42))
  expect(['42', '0042', '42 '].map((typed) => isPassword(typed, kept))).toEqual([true, true, true])
  expect(['', '421', '42x', kept].map((typed) => isPassword(typed, kept))).toEqual([
    false,
    false,
    false,
    false,
  ])
})

test('an operator without a password is never recognised', () => {
  expect(['', '0', 'NaN'].map((typed) => isPassword(typed, hashPassword('')))).toEqual([false, false, false])
})
