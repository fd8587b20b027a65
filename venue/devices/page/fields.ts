// A real plug-in is given these very calls: a stand-in takes none whose fields differ from what it expects.
import type { Operation, Options } from './device'

/** A kind of value, a pattern for a text, or the only values allowed. */
type Expected = 'text' | 'whole' | 'boolean' | 'record' | RegExp | readonly unknown[]

/** An amount in cents, where a plug-in wants it as a text. */
export const digits = /^\d+$/
export const filled = /\S/

function fits(value: unknown, expected: Expected): boolean {
  if (expected === 'text') return typeof value === 'string'
  if (expected === 'whole') return Number.isInteger(value)
  if (expected === 'boolean') return typeof value === 'boolean'
  if (expected === 'record') return typeof value === 'object' && value !== null
  if (expected instanceof RegExp) return typeof value === 'string' && expected.test(value)
  return expected.includes(value)
}

/** An operation that takes exactly these fields. */
export const taking =
  (fields: Record<string, Expected>, operation: Operation = () => ''): Operation =>
  (options: Options) => {
    for (const name of Object.keys({ ...fields, ...options }))
      if (!fields[name] || !fits(options[name], fields[name])) throw new Error(`Campo inválido: ${name}`)
    return operation(options)
  }
