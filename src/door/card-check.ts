// Whether the card or club account in service may be sold on.
import { callLater } from '../core/later'
import { ehCartao } from '../core/state'
import { jsonConfiguracoes } from '../terminal/settings'

/** Cards that the venue hands out at its door, or made itself, are sold on only after they were looked up there. */
export function validaCartaoOK(): boolean {
  if (!ehCartao() || !(jsonConfiguracoes.Portaria || jsonConfiguracoes.GerarCartoes)) return true
  callLater('cartaoPortariaOK')
  return false
}
