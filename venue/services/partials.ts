// Payments of a part of a table or card.
import { telas } from '../../src/core/state'
import { type Account, servingAccount } from '../books/accounts'
import { cashSessions, mustBeOpen } from '../books/cash'
import { mayHoldItems } from '../books/door/holders'
import { giveBack, isCash, liesElsewhere, sessionOfSender } from '../books/given-back'
import { itemsOf } from '../books/items'
import { givenBack, type PartialPayment, partials, partialsOf } from '../books/partials'
import { paymentForms } from '../demo/payment-forms'
import { Refusal } from '../refusal'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'

const accountOf = (venue: Venue, Mesa: number): Account =>
  servingAccount(venue, { Mesa, GUIDBalcao: '', Tela: telas.mesa })

export function SelecionaParcialMesa(p: Parameters, venue: Venue): string {
  const account = accountOf(venue, p.number('Mesa'))
  return JSON.stringify(
    partialsOf(venue, account).map(({ Conta, ...payment }) => ({
      ...payment,
      // Whatever table of a group it was paid at, it is paid of the one bill.
      Mesa: account.Mesa || payment.Mesa,
      Nome: venue.get(paymentForms, payment.IDFormaPagamento)?.Nome ?? '',
    })),
  )
}

export function InserirCaixaParcial(p: Parameters, venue: Venue): string {
  const payments = p.list<PartialPayment>('jsonCaixaParcial')
  for (const payment of payments) {
    const account = accountOf(venue, payment.Mesa)
    const Valor = Number(payment.Valor)
    mayHoldItems(venue, account)
    if (!venue.get(partials, payment.GUID)) mustBeOpen(venue.get(cashSessions, payment.GUIDAbertura ?? ''))
    if (!itemsOf(venue, account).length) throw new Refusal('Nenhum item nesta conta!')
    const ValorMaior = Number(payment.ValorMaior ?? 0)
    if (!(Valor > 0 && Number.isFinite(Valor) && ValorMaior >= 0 && ValorMaior <= Valor))
      throw new Refusal('Valor inválido!')
    venue.put(partials, { ...payment, Valor, Conta: account.ID })
  }
  return String(payments.length)
}

export function ExcluirCaixaParcial(p: Parameters, venue: Venue): string {
  const payment = venue.get(partials, p.text('GUID'))
  // One that comes again finds it given back.
  if (!payment || payment.Conta === givenBack) return '1'
  const session = sessionOfSender(p, venue)
  if (isCash(venue, payment)) mustBeOpen(session)
  if (session && liesElsewhere(venue, session, payment)) {
    giveBack(p, venue, session, [payment], `Devolução, conta ${payment.Mesa}`)
    venue.put(partials, { ...payment, Conta: givenBack })
  } else venue.remove(partials, payment)
  return '1'
}
