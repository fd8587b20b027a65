// What was already paid of an account, as the server tells it.
import { lists } from '../core/records/store'
import { readAll } from '../core/shape'
import { present } from '../sales/payments'
import { PagamentoParcial } from './state'

/** What a card's device tells of a part. */
export const numerosDaParcial = ['result', 'jsonResultElginPay', 'TEFNSU', 'TEFAutorizacao'] as const

/** The parts with the numbers that this terminal was told, though the server may not have heard of them. */
export const comNumeros = (parciais: readonly PagamentoParcial[]): PagamentoParcial[] =>
  parciais.map((parcial) => {
    const told = lists.jsonParciaisNumeradas.find(({ GUID }) => GUID === parcial.GUID)
    return told ? { ...parcial, ...present(told, numerosDaParcial) } : parcial
  })

/**
 * The paid parts of an answer, all of the account that was asked for: whatever table of a group one was paid at, it is
 * paid of the one bill. What this terminal gave back pays nothing, though the server may not have heard of it.
 */
export const leParciais = (texto: string, Mesa: number): PagamentoParcial[] =>
  comNumeros(readAll(PagamentoParcial, texto))
    .filter(({ GUID }) => !lists.jsonParciaisEstornadas.some((given) => given.GUID === GUID))
    .map((parcial) => Object.assign(parcial, { Mesa }))
