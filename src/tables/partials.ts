// What was already paid of an account, as the server tells it.
import { iniciaJSON } from '../core/lists'
import { lists } from '../core/records/store'
import type { PagamentoParcial } from './state'

/** The paid parts of an answer. What this terminal gave back pays nothing, though the server may not have heard of it. */
export const leParciais = (texto: string): PagamentoParcial[] =>
  iniciaJSON<PagamentoParcial[]>(texto).filter(
    ({ GUID }) => !lists.jsonParciaisEstornadas.some((given) => given.GUID === GUID),
  )
