// Cash sessions: from a float in the drawer to the closing. What is sold and paid belongs to the session of its cash
// register.
import type { CaixaAberto } from '../src/cash/session'
import { wireDate } from './dates'
import { records, type Venue } from './store'

export type CashSession = CaixaAberto & {
  /** What the closing left in the drawer. */
  Saldo?: number
}

export const cashSessions = records('caixasAbertos', (session: CashSession) => session.ID, {
  by: ['IDCaixa'],
})

/** The session that a cash register opened last, closed or not. */
export const lastSession = (venue: Venue, IDCaixa: number): CashSession | undefined =>
  venue.find(cashSessions, { IDCaixa }).at(-1)

export function openSession(
  venue: Venue,
  GUID: string,
  opening: Pick<CashSession, 'IDCaixa' | 'Troco' | 'Periodo' | 'Operador' | 'OperadorNome'>,
): CashSession {
  const now = wireDate()
  const session: CashSession = {
    ID: venue.next('abertura'),
    GUID,
    IDCaixa: opening.IDCaixa,
    Data: now,
    DataCaixa: now,
    dataRegistro: now,
    DataAtualizacao: now,
    Troco: opening.Troco,
    Periodo: opening.Periodo,
    Operador: opening.Operador,
    OperadorNome: opening.OperadorNome,
    Situacao: false,
  }
  venue.put(cashSessions, session)
  return session
}

/** What terminals record of a session: orders, payments, withdrawals. A record sent again takes its own place. */
export interface SessionRecord {
  GUID: string
  GUIDAbertura: string
  [field: string]: unknown
}

const sessionRecords = (name: string) =>
  records(name, (record: SessionRecord) => record.GUID, { by: ['GUIDAbertura'] })

export const orders = sessionRecords('pedidos')
export const payments = sessionRecords('pagamentos')
export const withdrawals = sessionRecords('sangrias')
