// Which places of the venue make an order, and what each of them makes of it.

import { produtoDoItem } from '../catalogue/items'
import { jsonProdutosLocalImpressao, type Produto } from '../core/downloaded/records'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import type { Item, ItemCombo, Pedido } from '../core/records/kinds'
import { lists } from '../core/records/store'
import { chamaMsgDaz } from '../ui/dialogs/message'

export interface ItemProducao {
  item: Item
  produto: Produto
  /** What was chosen in its combo. */
  adicionais: ItemCombo[]
  /** Whether this is the product's main place. Other places print it too, but only the main one may list it for the pick-up. */
  principal: boolean
}

export interface LocalProducao {
  ID: number
  LocalImpressao: string
  /** Its tickets: 0 one for all items, 2 one for each unit, anything else one with a line for each unit. */
  ProducaoDesagrupada: number
  /** Its part of the order is also listed where the customer picks it up. */
  BoquetaBalcao: boolean
  itens: ItemProducao[]
}

/** The items of an order by the places that make them, in the order in which they were sold. */
export function locaisDeProducao({ GUID }: Pedido): LocalProducao[] {
  const itens = lists.jsonItens.filter((item) => item.GUIDPedido === GUID)
  const choices = lists.jsonItensCombos.filter((choice) => choice.GUIDPedido === GUID)
  const made = itens.flatMap((item): ItemProducao[] => {
    const produto = produtoDoItem(item)
    if (produto) {
      const adicionais = choices.filter(({ GUIDItem }) => GUIDItem === item.GUID)
      return [{ item, produto, adicionais, principal: true }]
    }
    // The rest of the order is made all the same.
    chamaMsgDaz(`O produto ${item.IDProduto} saiu do cardápio e não foi impresso`)
    return []
  })
  const places = new Map<number, LocalProducao>()
  for (const one of made) add(places, one, one.produto)
  if (jsonConfiguracoes.UsarLocalImpressaoAdicional)
    for (const one of made)
      for (const place of jsonProdutosLocalImpressao)
        if (place.IDProduto === one.produto.ID) add(places, { ...one, principal: false }, place)
  return [...places.values()]
}

function add(
  places: Map<number, LocalProducao>,
  made: ItemProducao,
  { IDLocalImpressao, LocalImpressao }: Pick<Produto, 'IDLocalImpressao' | 'LocalImpressao'>,
): void {
  const { ProducaoDesagrupada, BoquetaBalcao } = made.produto
  const place = places.get(IDLocalImpressao) ?? {
    ID: IDLocalImpressao,
    LocalImpressao,
    ProducaoDesagrupada: ProducaoDesagrupada ?? 1,
    BoquetaBalcao: Boolean(BoquetaBalcao),
    itens: [],
  }
  place.itens.push(made)
  places.set(IDLocalImpressao, place)
}
