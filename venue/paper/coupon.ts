// The driver's coupon: where an order goes, what is in the bag, what to collect and what change to take along.
import { retornaTextoAdicionais } from '../../src/catalogue/add-ons'
import { fomataValorNumerico, formataValor } from '../../src/core/money'
import { textoTelefone } from '../../src/delivery/customers/phones'
import type { PedidoEntrega } from '../../src/delivery/orders/records'
import { fixoLista } from '../../src/printing/markup'
import { type Delivery, deliveryItems, plannedPayments, totalOf } from '../books/deliveries'
import { amountOf, type Item, nameOf } from '../books/items'
import { dayAndTime } from '../dates'
import { placesFor, printPlaces } from '../demo/places'
import type { Venue } from '../store'
import { print } from './printing'
import { bold, inverse, large, pair, plain, rule } from './receipt'
import { quantity } from './tickets'

const driversCoupon = 7
const columns = 40

const wrapped = (text: string, line = plain): string[] =>
  text.trim() ? fixoLista(text.trim(), columns).map((part) => line(part)) : []
const money = (name: string, amount: number): string => (amount ? pair(name, formataValor(amount)) : '')

function whereTo(order: PedidoEntrega): string[] {
  if (order.Bairro === null) return [inverse('RETIRADA EM BALCÃO')]
  const { TipoRua, NomeRua, EnderecoNumero, EnderecoComplemento, Bairro, Cidade } = order
  return [
    ...wrapped(`${TipoRua} ${NomeRua}, ${EnderecoNumero}`, bold),
    ...wrapped(EnderecoComplemento, bold),
    ...wrapped(`${Bairro} - ${Cidade}`),
  ]
}

const itemLines = (venue: Venue, item: Item): string[] => [
  pair(`${quantity(item)} ${nameOf(venue, item)}`.slice(0, 30), formataValor(amountOf(item))),
  ...retornaTextoAdicionais(item.jsonCombo?.Niveis ?? [])
    .split(',')
    .flatMap((choice) => wrapped(choice.trim() && `+ ${choice.trim()}`)),
  ...wrapped(item.Obs && `>> ${item.Obs}`),
]

export function printCoupon(venue: Venue, found: Delivery, Terminal: number, title: string): void {
  const { order, state } = found
  const items = deliveryItems(venue, found)
  const total = totalOf(order, items)
  const payments = plannedPayments(venue, order)
  const change = fomataValorNumerico(payments.reduce((sum, { Valor }) => sum + Valor, -total))
  const bill = [
    ...items.flatMap((item) => itemLines(venue, item)),
    rule('-'),
    money('Taxa de entrega', order.Taxa),
    money('Desconto', -order.ValorDesconto),
    bold(`TOTAL R$ ${formataValor(total)}`),
    ...payments.map(({ Nome, Valor, PagoOnLine }) => money(PagoOnLine ? `${Nome} (JA PAGO)` : Nome, Valor)),
    change > 0 ? inverse(`LEVAR TROCO ${formataValor(change)}`) : '',
  ]
  const Texto = [
    large(`Entrega ${order.ID}`),
    title && inverse(title),
    plain(`${dayAndTime(new Date(state.Hora))}  Prazo: ${order.TempoEntrega} min`),
    rule('='),
    ...wrapped(order.NomeCliente, bold),
    plain(textoTelefone(order)),
    ...whereTo(order),
    ...wrapped(order.OBSPedido && `OBS: ${order.OBSPedido}`, bold),
    rule('='),
    ...(items.length ? bill : []),
  ].join('')
  const place = placesFor(venue, Terminal)
  for (const IDLocalImpressao of new Set(
    venue.find(printPlaces, { Entrega: 1 }).map(({ ID }) => place(ID).ID),
  ))
    print(venue, { IDLocalImpressao, Texto, Terminal, IDTipoImpressao: driversCoupon })
}
