import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { verificaClick } from './touch'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
})

type Touch = [at: number, name: string | number | undefined, runs: boolean]

test.each<[string, ...Touch[]]>([
  [
    'a double tap runs once',
    [0, undefined, true],
    [100, undefined, false],
    [399, undefined, false],
    [400, undefined, true],
  ],
  [
    'digits repeat, and hold other actions back',
    [0, 'digit', true],
    [300, 'digit', true],
    [600, 'digit', true],
    [800, 'other', false],
    [1000, 'other', true],
  ],
  ['an empty name is none', [0, '', true], [100, '', false]],
  ['an action may take a time of its own', [0, 1000, true], [900, undefined, false], [1000, undefined, true]],
])('%s', (_, ...touches) => {
  let now = 0
  for (const [at, name, runs] of touches) {
    vi.advanceTimersByTime(at - now)
    now = at
    expect(verificaClick(name), `at ${at} ms`).toBe(runs)
  }
})
