// What cash registers ask of the card terminals that are their pinpads, and how each request stands.
import { requestStates as states } from '../../../src/payments/pos/pinpad/wire'
import { records, type Venue } from '../../store'

export interface Request {
  ID: number
  GUID: string
  Terminal: number
  TerminalPOS: number
  /** The device that took it: its number may be another one's by now. */
  Aparelho?: string
  Tipo: number
  /** In reais. */
  Valor: number
  IDTipoAplicacao: number
  jsonFormaDePagamento: string
  Status: number
  StatusStr: string
  jsonResult: string
  /** When it was made, or its pinpad was last heard of, in ms. */
  Hora: number
}

export const requests = records('requisicoesPinPad', (request: Request) => request.ID, {
  by: ['Status', 'GUID'],
})

export const change = (venue: Venue, request: Request, changes: Partial<Request> = {}): void =>
  venue.put(requests, { ...request, ...changes, Hora: Date.now() })

export const isRunning = ({ Status }: Request): boolean =>
  Status === states.taken || Status === states.running

/** A request that waited longer has no cashier in front of it, and a pinpad that is silent for longer is cut off. */
export const patience = 30000

export const isStale = ({ Hora }: Request): boolean => Date.now() - Hora > patience
