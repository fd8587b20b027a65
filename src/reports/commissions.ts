// What promoters earned. The server works it out for each order; here it is only added up.

import { fomataValorNumerico, sumOf } from '../core/money'
import { number, type Read, shape } from '../core/shape'
import { ehCartao, ehMesa } from '../core/state'

export const PedidoPromoter = shape({
  IDPedido: number,
  Mesa: number,
  /** The commission of the order: that of its table or card, and that of its products. */
  Realizado: number,
  ValorComissaoMesaCartao: number,
  ValorComissaoProdutos: number,
})
export type PedidoPromoter = Read<typeof PedidoPromoter>

/** The totals of some orders, the sum of them last. A kind of commission that wasn't earned is left out, unless none was. */
export function totaisDeComissao(pedidos: readonly PedidoPromoter[]): { Nome: string; Valor: number }[] {
  const sum = (field: 'ValorComissaoMesaCartao' | 'ValorComissaoProdutos') =>
    fomataValorNumerico(sumOf(pedidos, (pedido) => Number(pedido[field])))
  const [ofAccounts, ofProducts] = [sum('ValorComissaoMesaCartao'), sum('ValorComissaoProdutos')]
  const kinds = [
    { Nome: ehMesa() ? 'Com. Mesa' : ehCartao() ? 'Com. Cartão' : 'Com. Mesa/Cartão', Valor: ofAccounts },
    { Nome: 'Com. Prod.', Valor: ofProducts },
  ]
  const earned = kinds.filter(({ Valor }) => Valor > 0)
  return [
    ...(earned.length ? earned : kinds),
    { Nome: 'Com. Total', Valor: fomataValorNumerico(ofAccounts + ofProducts) },
  ]
}
