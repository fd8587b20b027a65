// What deliveries went to the server, and which arrived: whoever looks after the terminal reads it in the state
// inspector.
import { store, stored } from '../storage'
import type { Entrega } from './kinds'

const longest = 500000

/** Notes a delivery: 1 when it is sent, 0 when the server has it. */
export function gravaLogJsonEntrega(record: Entrega, Subindo: 0 | 1): void {
  try {
    const journal = stored('jsonEntregaSubir') ?? ''
    const earlier = journal.length > 2 && journal.length < longest ? `${journal.slice(0, -1)},` : '['
    store('jsonEntregaSubir', `${earlier}${JSON.stringify({ ...record, Subindo })}]`)
  } catch (error) {
    console.warn(`gravaLogJsonEntrega: ${error}`)
  }
}
