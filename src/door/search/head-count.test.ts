import { expect, test } from 'vitest'
import { lotacaoDe } from './head-count'

test.each([
  [80, 100, 'room'],
  [81, 100, 'filling'],
  [100, 100, 'filling'],
  [101, 100, 'full'],
  [0, 0, 'room'],
  [1, 0, 'full'],
])('%d guests in a house for %d: %s', (guests, capacity, expected) => {
  expect(lotacaoDe(guests, capacity)).toBe(expected)
})
