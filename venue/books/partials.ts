// What was already paid of an open account.

import { records, type Venue } from '../store'
import { type Account, members } from './accounts'

export interface PartialPayment {
  GUID: string
  Mesa: number
  IDFormaPagamento: number
  Valor: number
  [field: string]: unknown
}

export const partials = records(
  'pagamentosParciais',
  (payment: PartialPayment & { Conta: Account['ID'] }) => payment.GUID,
  { by: ['Conta'] },
)

export const partialsOf = (venue: Venue, account: Account) =>
  [account, ...members(venue, account)].flatMap(({ ID }) => venue.find(partials, { Conta: ID }))
