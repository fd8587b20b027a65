// Terminals: which devices work for this venue.
import { randomUUID } from 'node:crypto'
import { operatorOf } from '../operators'
import type { Parameters } from '../parameters'
import type { Venue } from '../store'
import { registrations } from '../terminals'

export function habilitaTerminal(p: Parameters, venue: Venue): string {
  const Terminal = p.number('terminal')
  if (!operatorOf(venue, p.number('codigo'), p.number('senha'))) return 'ERRO;Código ou senha inválidos!'
  const GUID = randomUUID()
  venue.put(registrations, { Terminal, GUID })
  return `OK;${GUID}`
}
