// Weighing on the scales that the server reads.
import { listOf } from '../lists'
import type { Parameters } from '../parameters'
import { Refusal } from '../refusal'
import { decoded, scales, weightOn } from '../scales'
import type { Venue } from '../store'

export const RetornaBalancas = listOf(scales)

export function pegaPesoNew(p: Parameters, venue: Venue): string {
  const weight = weightOn(venue, p.number('ID'))
  if (!weight) throw new Refusal('Nada sobre a balança!')
  return weight.toFixed(3)
}

export function pegaPesoBalancaBluetooth(p: Parameters, venue: Venue): string {
  const scale = venue.get(scales, p.number('ID'))
  return scale ? decoded(scale, p.text('ValorBluetooth')) : ''
}
