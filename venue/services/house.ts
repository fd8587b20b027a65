// What else terminals download at their start: who works here, how the venue is paid, and its short lists.
import { discountGroups, discounts, reasons, scales } from '../house'
import { groups } from '../menu'
import { operators, roleRights } from '../operators'
import type { Parameters } from '../parameters'
import { cardBrands, paymentForms, paymentKinds } from '../payment-forms'
import type { Venue } from '../store'

export function RetornaOperadores(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(operators))
}

export function RetornaCargosAcessos(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(roleRights))
}

export function RetornaFormasDePagamento(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(paymentForms))
}

export function RetornaFormasDePagamentoTipo(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(paymentKinds))
}

export function RetornaFormasDePagamentoBIN(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(cardBrands))
}

export function RetornaDescontos(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(discounts))
}

export function RetornaDescontosSubgrupos(_p: Parameters, venue: Venue): string {
  const rows = venue.find(discountGroups).map((row) => ({
    ...row,
    NomeSubgrupo: venue.get(groups, row.IDSubGrupo)?.Nome ?? '',
  }))
  return JSON.stringify(rows)
}

export function RetornaMotivosCancelamento(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(reasons))
}

export function RetornaBalancas(_p: Parameters, venue: Venue): string {
  return JSON.stringify(venue.find(scales))
}
