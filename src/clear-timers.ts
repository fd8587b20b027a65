// For tests: a flow may leave a timer behind, until a message fades or a field has the focus. It must not run once the
// page of its test is gone.
import { afterAll } from 'vitest'

const set = globalThis.setTimeout
const timers: ReturnType<typeof setTimeout>[] = []

globalThis.setTimeout = ((...args: Parameters<typeof set>) => {
  const timer = set(...args)
  timers.push(timer)
  return timer
}) as typeof set

afterAll(() => {
  for (const timer of timers) clearTimeout(timer)
})
