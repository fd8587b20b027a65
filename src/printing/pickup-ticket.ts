// The list of what a customer gets where orders are picked up, whoever made it.

import { jsonConfiguracoes, jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import type { Pedido } from '../core/records/kinds'
import { fli, fliRisco, fliTitulo, formataTextoFixo } from './markup'
import { columnTitles, operatorLine, orderNumber } from './production-ticket'

/** `items` are the lines of the production tickets, and `places` those that made them. */
export function ticketBoqueta(pedido: Pedido, places: readonly string[], items: string): string {
  const title = `BALCAO (${orderNumber(pedido)})`
  return [
    fliRisco('='),
    fli(formataTextoFixo(jsonConfiguracoesTerminal.NomeFantasia)),
    jsonConfiguracoes.ImprimirExpandido
      ? fliTitulo(title) + fliTitulo('BOQUETA')
      : fli(formataTextoFixo(`BOQUETA - ${title}`), false, true, true),
    fliRisco('='),
    fli(places.join(', '), true),
    operatorLine(pedido),
    columnTitles(),
    items,
    fliRisco('='),
  ].join('')
}
