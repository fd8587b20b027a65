// Sent items in one line, for what is asked and told about them.

import { itemComQuantidade } from '../../catalogue/items'
import { formataValor } from '../../core/money'
import { ehSC } from '../../fiscal/rules'
import { totaisDe } from '../../sales/totals'
import type { ItemEnviado } from '../state'

/** The first item is always named, and those that don't fit into so many letters are counted. */
export function nomesDosItens(
  items: readonly Parameters<typeof itemComQuantidade>[0][],
  mostLetters = 60,
): string {
  const names = items.map(itemComQuantidade)
  const named = names.filter((_, last) => !last || names.slice(0, last + 1).join(', ').length <= mostLetters)
  const others = names.length - named.length
  return named.join(', ') + (others ? ` e mais ${others}` : '')
}

/** Which items, and what they come to where the law lets that be seen: "3 Chope IPA 300 ml, R$ 50,70 + serviço". */
export function resumoDosItens(items: readonly ItemEnviado[]): string {
  if (ehSC() || !items.length) return nomesDosItens(items)
  const { subtotal, service } = totaisDe(items)
  return `${nomesDosItens(items)}, R$ ${formataValor(subtotal)}${service > 0 ? ' + serviço' : ''}`
}
