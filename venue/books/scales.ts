// The venue's scales and what lies on them.
import type { Balanca } from '../../src/core/downloaded/records'
import { preencherZeros } from '../../src/core/text'
import { pesoNaResposta } from '../../src/device/scale-text'
import { records, type Venue } from '../store'

/** The weight is six characters from the second on; its decimals begin with the fourth of these. */
const serial = {
  Modelo: 1,
  Protocolo: 0,
  BitsSegundo: 9600,
  BitsDados: 8,
  Pariedade: 0,
  BitsParada: 1,
  chrComeco: 2,
  chrTamanho: 6,
  chrDecimal: 4,
}

export const scales = records('balancas', (scale: Balanca) => scale.ID, {
  first: () => [
    { ID: 1, Nome: 'Bufê', IP: '127.0.0.1', Porta: 8899, Tipo: 3 },
    { ID: 2, Nome: 'Deste terminal', IP: '', Porta: '', Tipo: 1, ...serial },
    { ID: 3, Nome: 'Bluetooth', IP: '', Porta: '', Tipo: 2, ...serial },
  ],
})

interface Load {
  ID: number
  /** In kilograms. */
  Peso: number
}

const loads = records('pesosNasBalancas', (load: Load) => load.ID)

export const weightOn = (venue: Venue, ID: number): number => venue.get(loads, ID)?.Peso ?? 0
export const putOn = (venue: Venue, ID: number, Peso: number): void => venue.put(loads, { ID, Peso })

/** What a scale sends over its serial line. */
export const serialAnswer = (venue: Venue, ID: number): string =>
  `P${preencherZeros(Math.round(weightOn(venue, ID) * 1000), serial.chrTamanho)}kg`

/** The weight in what a scale sent over its serial line; empty when there is none. */
export function decoded(scale: Balanca, answer: string): string {
  const { digits, peso } = pesoNaResposta(scale, answer)
  return /^\d+$/.test(digits) ? peso : ''
}
