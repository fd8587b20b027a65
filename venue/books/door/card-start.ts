// What lies on a card before its guest has ordered anything: the ticket, and the products of its range.
import { randomUUID } from 'node:crypto'
import { telas } from '../../../src/core/state'
import { servicoDoProduto } from '../../../src/sales/service-charge'
import { products } from '../../demo/menu'
import { Refusal } from '../../refusal'
import type { Parameters } from '../../server/parameters'
import type { Venue } from '../../store'
import type { SentItem } from '../items'
import { book } from '../orders'
import { type Card, cardOf, changeCard, preloaded, rangeOf } from './cards'

/** No ticket is printed: the guest asks for it at the bar. */
const unprinted = 3

export const priceOnCard = (venue: Venue, IDProduto: number): number => {
  const product = venue.get(products, IDProduto)
  return product?.PrecoCartao ?? product?.PrecoBalcao ?? 0
}

type Given = Pick<SentItem, 'IDProduto' | 'Qtde' | 'Preco' | 'Atendente'>

/** Books products on the card that a request names. */
export function giveToCard(p: Parameters, venue: Venue, given: readonly Given[]): void {
  const Cartao = p.number('Cartao')
  const items = given.map(({ IDProduto, Qtde, Preco, Atendente }): SentItem => {
    const product = venue.get(products, IDProduto)
    if (!product) throw new Refusal('Produto não encontrado!')
    // Whoever brought the guest earns on it as on what is ordered at the bar.
    const { PromoterMesa, ComissaoPromoterMesa, ComissaoPromoterMesaPorValor } = product
    return {
      GUID: randomUUID(),
      Mesa: Cartao,
      MesaOriginal: Cartao,
      telaVenda: telas.cartao,
      IDProduto,
      Nome: product.Nome,
      Qtde,
      Preco,
      Obs: '',
      IDFracao: 0,
      FracaoDiferenca: 0,
      jsonCombo: null,
      ...servicoDoProduto(product),
      ValorServico: p.number('ValorServico'),
      Impresso: unprinted,
      Atendente,
      PromoterMesa,
      ComissaoPromoterMesa,
      ComissaoPromoterMesaPorValor,
    }
  })
  book(venue, randomUUID(), items, p.number('IDTerminal'))
}

/** A generated card that may be handed to a guest, or is in the hands of one. */
export function usableCard(venue: Venue, Cartao: number): Card {
  if (!rangeOf(venue, Cartao)) throw new Refusal('Cartão não foi gerado!')
  const card = cardOf(venue, Cartao)
  if (card.Bloqueado || card.Recebido)
    throw new Refusal(card.Bloqueado ? 'Cartão BLOQUEADO' : 'Cartão JÁ UTILIZADO')
  return card
}

/** Starts a generated card with what its range gives it, at the promotion's price where one runs. It starts once. */
export function startCard(p: Parameters, venue: Venue, Atendente: number): void {
  const Cartao = p.number('Cartao')
  if (usableCard(venue, Cartao).EmUso) return
  changeCard(venue, Cartao, { EmUso: true })
  const promoted = p.list<{ IDProduto: number; Preco: number }>('JsonPromo')
  const given = venue
    .find(preloaded, { IDGerado: rangeOf(venue, Cartao)!.ID })
    .map(({ IDProduto, Qtde }) => ({
      IDProduto,
      Qtde,
      Preco: promoted.find((row) => row.IDProduto === IDProduto)?.Preco ?? priceOnCard(venue, IDProduto),
      Atendente,
    }))
  giveToCard(p, venue, given)
}
