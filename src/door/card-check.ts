// Whether the card in service may be sold on.

import { jsonConfiguracoes } from '../core/downloaded/settings'
import { callLater } from '../core/later'
import { ehCartao } from '../core/state'
import { cartaoGeradoOK } from './generated-card'

/** Cards that the venue made, or hands out at its door, are sold on only as they were looked up there. */
export function validaCartaoOK(): boolean {
  if (!cartaoGeradoOK()) return false
  if (!ehCartao() || !jsonConfiguracoes.Portaria) return true
  callLater('cartaoPortariaOK')
  return false
}
