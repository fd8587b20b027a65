// House accounts. No balance is kept: it is the sum of what was signed for and paid in, without cancelled orders.
import { tiposPagamento } from '../../../src/core/downloaded/payment-kinds'
import { fomataValorNumerico, formataValor, sumOf } from '../../../src/core/money'
import { Refusal } from '../../refusal'
import { records, type Venue } from '../../store'
import { orders } from '../cash'
import { type Customer, customers, saveCustomer } from '../delivery/customers'
import { openEntries } from './entries'
import { guests } from './guests'

export interface AccountMovement {
  /** That of its payment. */
  GUID: string
  IDCliente: number
  IDPedido: number
  GUIDPedido: string
  /** Above 0 it was paid in. */
  Valor: number
  Hora: number
}

export const accountMovements = records('movimentosAssinadas', (movement: AccountMovement) => movement.GUID, {
  by: ['IDCliente', 'GUIDPedido'],
})

export const movementsOf = (venue: Venue, IDCliente: number): AccountMovement[] =>
  venue
    .find(accountMovements, { IDCliente })
    .filter(({ GUIDPedido }) => !venue.get(orders, GUIDPedido)?.Cancelado)

export const balanceOf = (venue: Venue, IDCliente: number): number =>
  fomataValorNumerico(sumOf(movementsOf(venue, IDCliente), ({ Valor }) => Valor))

/** A payment as terminals send it, with its customer as a JSON text. */
type Paid = Record<string, unknown>

/** Stops credit from going back that was spent since. */
export function refuseSpentCredit(venue: Venue, GUIDPedido: string): void {
  for (const { IDCliente } of venue.find(accountMovements, { GUIDPedido }))
    if (venue.get(customers, IDCliente)?.PrePago && balanceOf(venue, IDCliente) < 0)
      throw new Refusal('Este crédito já foi usado!')
}

/** Books a payment of an order on its customer's account, if it has one. It gives the customer. */
export function bookOnAccount(
  venue: Venue,
  IDPedido: number,
  GUIDPedido: string,
  paid: Paid,
): Customer | undefined {
  const customer = venue.get(customers, JSON.parse(String(paid.ClienteAssinada || '""')).ID ?? 0)
  const GUID = String(paid.GUID)
  if (!customer || venue.get(accountMovements, GUID)) return customer
  const Valor = (paid.Tipo === tiposPagamento.assinada ? -1 : 1) * Number(paid.Valor)
  venue.put(accountMovements, { GUID, IDCliente: customer.ID, IDPedido, GUIDPedido, Valor, Hora: Date.now() })
  return customer
}

/** Books the payments of a sale when it is numbered, so that the next till knows. Sent again, it is what it says now. */
export function bookSaleOnAccounts(
  venue: Venue,
  IDPedido: number,
  GUIDPedido: string,
  payments: readonly Paid[],
): void {
  venue.remove(accountMovements, ...venue.find(accountMovements, { GUIDPedido }))
  for (const paid of payments) {
    const customer = bookOnAccount(venue, IDPedido, GUIDPedido, paid)
    const lacking =
      customer?.PrePago && paid.Tipo === tiposPagamento.assinada && -balanceOf(venue, customer.ID)
    if (lacking && lacking > 0)
      throw new Refusal(`Crédito pré-pago insuficiente: faltam R$ ${formataValor(lacking)}`)
  }
}

/** The account of the guest on a pre-paid card. It begins when it is first asked for, and is the guest's on other nights. */
export function prepaidCustomer(venue: Venue, Cartao: number): Customer | undefined {
  const entry = openEntries(venue, Cartao).find(({ PrePago }) => PrePago)
  if (!entry) return undefined
  const guest = venue.get(guests, entry.IDCliente)
  const { GUID } = guest ?? entry
  const [known] = venue.find(customers, { GUID })
  if (known) return known
  const JsonTelefones = guest ? [{ ID: 0, GUID, DDD: guest.DDD, Telefone: guest.Telefone }] : []
  const opened = {
    ...saveCustomer(venue, { GUID, Nome: entry.NomeCliente, JsonTelefones }),
    PermiteAssinada: true,
    PrePago: true,
  }
  venue.put(customers, opened)
  return opened
}
