// What the cash services answer: a number, above 0 when they did what they were asked, and the receipt of it. In place
// of the number stands why they didn't.

import { receiptSeparator } from '../core/records/upload'
import { ehNumerico } from '../core/text'
import { imprimeNoAparelho } from '../printing/device-queue'

export function leResposta(texto: string): { feito: boolean; partes: string[] } {
  const partes = texto.split(receiptSeparator)
  return { feito: ehNumerico(partes[0]) && Number(partes[0]) > 0, partes }
}

/** Prints the receipt of an answer where the server leaves that to this device. */
export function imprimeRecibo(recibo: string | undefined, imprime: (texto: string) => void): void {
  if (recibo && imprimeNoAparelho()) imprime(recibo)
}
