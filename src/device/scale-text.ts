// The weight in what a scale sends over its serial line. Where it stands is part of the scale's record.
import type { Balanca } from '../core/downloaded/records'

/** The characters of the weight, and these with their decimal point. */
export function pesoNaResposta(balanca: Balanca, answer: string): { digits: string; peso: string } {
  const start = Number(balanca.chrComeco) - 1
  const digits = answer.slice(start, start + Number(balanca.chrTamanho))
  const whole = Number(balanca.chrDecimal) - 1
  return { digits, peso: whole > 0 ? `${digits.slice(0, whole)}.${digits.slice(whole)}` : digits }
}
