// Long requests: an id to post under, and the answer.
import { longRequest, reserve } from '../server/long-requests'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'

export function RetornaIDGET(_p: Parameters, venue: Venue): string {
  return String(reserve(venue))
}

export function RetornaSituacaoGet(p: Parameters, venue: Venue): string {
  const request = longRequest(venue, p.number('IDPost'))
  return JSON.stringify(request ? [request] : [])
}

export function RetornaSituacaoGetNumeroPedido(p: Parameters, venue: Venue): string {
  const request = longRequest(venue, p.number('IDPost'))
  // A terminal that asks too early must not take that for a refusal.
  return request?.StatusOK || request?.Exeption ? request.Resposta : 'null'
}
