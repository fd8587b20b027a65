// For tests: a flow may leave a timer behind, until a message fades or a field has the focus. It must not run once the
// page of its test is gone, and neither may one that an answer sets after that.
import { afterAll } from 'vitest'

const set = globalThis.setTimeout
const timers: ReturnType<typeof setTimeout>[] = []
let over = false

globalThis.setTimeout = ((...args: Parameters<typeof set>) => {
  const timer = set(...args)
  if (over) clearTimeout(timer)
  else timers.push(timer)
  return timer
}) as typeof set

afterAll(() => {
  over = true
  for (const timer of timers) clearTimeout(timer)
})
