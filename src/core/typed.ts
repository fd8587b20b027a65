// The numbers that people type and scales send. Every screen reads them here, within bounds: a scanned article, a
// guest's card and a server's error are none of them. What is no such number is not a number.

import { fomataValorNumerico } from './money'

/** More than any drawer, bill or guest's limit holds. */
const mostMoney = 1_000_000
/** In kg: no counter has a scale for more. */
const mostWeight = 100
const mostUnits = 100_000

const within = (most: number, texto: string): number => {
  const typed = texto.trim()
  const value = /^\d*([.,]\d*)?$/.test(typed) ? Number(typed.replace(',', '.')) : Number.NaN
  return value <= most ? value : Number.NaN
}

/** An amount; nothing typed is zero. Thousands marks are refused: 1.000 may mean one or a thousand. */
export const valorEmDinheiro = (texto: string): number =>
  /[.,]\d{3}/.test(texto) ? Number.NaN : within(mostMoney, texto)

/** An amount to be paid, to the cent. Here a point is always a thousands mark. */
export const valorDoPagamento = (texto: string): number =>
  fomataValorNumerico(within(mostMoney, texto.replaceAll('.', '')))

/** A weight in kg. Scales may write the unit behind it. */
export const pesoEmQuilos = (texto: string): number => within(mostWeight, texto.replace(/\s*kg\s*$/i, ''))

/** How many of something. Here too 1.000 may mean a thousand. */
export const quantidadeDigitada = (texto: string): number =>
  /\.\d{3}\s*$/.test(texto) ? Number.NaN : within(mostUnits, texto)

/** Whether somebody typed a number below zero, which no screen takes, but most tell by words of their own. */
export const ehNegativo = (texto: string): boolean => /^\s*-\s*[\d.,]/.test(texto)
