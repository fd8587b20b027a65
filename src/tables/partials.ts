// What was already paid of an account, as the server tells it.
import { lists } from '../core/records/store'
import { readAll } from '../core/shape'
import { PagamentoParcial } from './state'

/**
 * The paid parts of an answer, all of the account that was asked for: whatever table of a group one was paid at, it is
 * paid of the one bill. What this terminal gave back pays nothing, though the server may not have heard of it.
 */
export const leParciais = (texto: string, Mesa: number): PagamentoParcial[] =>
  readAll(PagamentoParcial, texto)
    .filter(({ GUID }) => !lists.jsonParciaisEstornadas.some((given) => given.GUID === GUID))
    .map((parcial) => Object.assign(parcial, { Mesa }))
