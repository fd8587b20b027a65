// The cash session of a cash register: its opening, and what a terminal asks of it when it starts.
import { randomUUID } from 'node:crypto'
import {
  type CashSession,
  lastSession,
  openSession,
  orders,
  payments,
  type SessionRecord,
  withdrawals,
} from '../cash'
import type { Parameters } from '../parameters'
import { paper } from '../receipt'
import type { Kind, Venue } from '../store'

export function RetornaAberturaCaixa(p: Parameters, venue: Venue): string {
  const session = lastSession(venue, p.number('IDCaixa'))
  return JSON.stringify(session ? [session] : [])
}

export function RetornaUltimoCaixaFechado(p: Parameters, venue: Venue): string {
  const session = lastSession(venue, p.number('IDCaixa'))
  return JSON.stringify(session?.Situacao ? [session] : [])
}

export function InserirAberturaCaixaNew(p: Parameters, venue: Venue): string {
  const [opening] = p.list<CashSession>('JsonAbertura')
  if (!opening) return 'Abertura de caixa inválida!'
  const open = lastSession(venue, opening.IDCaixa)
  if (open && !open.Situacao) return 'Este caixa já está aberto!'
  const session = openSession(venue, randomUUID(), opening)
  const receipt = paper('SUPRIMENTO DE CAIXA', [
    ['Caixa', session.IDCaixa],
    ['Abertura', session.ID],
    ['Operador', session.OperadorNome],
    ['Troco', session.Troco.toFixed(2).replace('.', ',')],
  ])
  return [session.ID, JSON.stringify([session]), receipt].join('|clnpr|')
}

const ofSession = (p: Parameters, venue: Venue, kind: Kind<SessionRecord>): string => {
  const [session] = p.list<CashSession>('JsonAbertura')
  return JSON.stringify(session ? venue.find(kind, { GUIDAbertura: session.GUID }) : [])
}

export function RetornaPedidosCaixaAberto(p: Parameters, venue: Venue): string {
  return ofSession(p, venue, orders)
}

export function RetornaPagamentosCaixaAberto(p: Parameters, venue: Venue): string {
  return ofSession(p, venue, payments)
}

export function RetornaSangriasCaixaAberto(p: Parameters, venue: Venue): string {
  return ofSession(p, venue, withdrawals)
}
