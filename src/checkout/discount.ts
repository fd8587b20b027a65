// How much the discount that was given takes off the sale on the screen.
import { chosen, retornaValorAdicionais } from '../catalogue/add-ons'
import { niveisDoCombo, produtoDoItem } from '../catalogue/items'
import { type Desconto, jsonDescontos, jsonDescontosSubgrupos } from '../core/downloaded/records'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { positionsBy } from '../core/lists'
import { fomataValorNumerico, sumOf } from '../core/money'
import { ehBalcao, ehEntrega, ehMesaCartao } from '../core/state'
import { JCarrinho } from '../sales/cart'
import { state } from '../sales/state'
import { jsonMesaMovimentacao } from '../tables/account'
import { type ItemEnviado, state as tables } from '../tables/state'

/** The list begins with the two discounts whose value an operator types: an amount, and a percentage. */
export const ehDigitado = ({ ID }: Desconto): boolean => ID < 0
export const ehPercentualDigitado = ({ ID }: Desconto): boolean => ID === -1

/** The position of a discount that the server holds; −1 for none. One without a kind of its own was given as an amount. */
export function discountOf(given: { IDDesconto?: number | null; ValorDesconto: number }): number {
  if (given.IDDesconto) return positionsBy(jsonDescontos, 'ID').get(String(given.IDDesconto)) ?? -1
  return given.ValorDesconto > 0 ? 0 : -1
}

/** Something sold, as a discount on a subgroup sees it. */
interface Sold {
  Qtde: number
  Preco: number
  jsonCombo: ItemEnviado['jsonCombo'] | readonly []
  IDSubgrupo: number | undefined
  /** The service charge that the discount covers too, in percent. */
  service: number
  /** The server already holds it. */
  sent: boolean
}

function sold(withService: boolean): Sold[] {
  const serviceOfTable = withService && ehMesaCartao() && tables.ComServicoMesa
  const lines = JCarrinho.map((item) => {
    const product = produtoDoItem(item)
    const charged = serviceOfTable && product?.Servico === 1
    const service = charged ? Math.max(jsonConfiguracoes.Servico ?? 0, 0) : 0
    return { ...item, IDSubgrupo: product?.IDSubgrupo, service, sent: false }
  })
  const sent = jsonMesaMovimentacao().map((item) => {
    const charged = serviceOfTable && item.ComServico === 1 && item.Servico === 1
    return { ...item, service: charged ? Math.max(item.ValorServico, 0) : 0, sent: true }
  })
  return [...lines, ...sent]
}

/** What of an item belongs to a subgroup: all of it, or the add-ons that come from there. */
function shareOfSubgroup(item: Sold, subgroup: number): number {
  const addOnsByValue = Boolean(jsonConfiguracoes.DescontoAdicionalPorValor)
  const addOns = (only?: number) => retornaValorAdicionais(niveisDoCombo(item), only) * item.Qtde
  const price = item.Qtde * item.Preco * (1 + item.service / 100)
  if (item.IDSubgrupo === subgroup) return price + (addOnsByValue ? addOns() : addOns(subgroup))
  if (addOnsByValue || (item.sent && ehEntrega())) return 0
  // In a counter sale that was set aside, something of the subgroup in a combo brings the whole item along.
  const whole = item.sent && ehBalcao() && verificarTemSubgrupoEspecifico(item, subgroup)
  return (whole ? price : 0) + addOns(subgroup)
}

const verificarTemSubgrupoEspecifico = (item: Sold, subgroup: number): boolean =>
  chosen(niveisDoCombo(item)).some(({ IDSubgrupo }) => IDSubgrupo === subgroup)

/** What a registered discount in percent comes to: of everything, or of the subgroups that it is limited to. */
function calculaDescontoCadastrado(discount: Desconto, base: number): number {
  const links = jsonDescontosSubgrupos.filter(({ IDDesconto }) => IDDesconto === discount.ID)
  if (!links.length) return (base / 100) * discount.Valor
  const items = sold(!discount.CalcularDescontoSubTotal)
  const discounted = links.flatMap(({ IDSubGrupo }) => items.map((item) => shareOfSubgroup(item, IDSubGrupo)))
  return sumOf(discounted, (share) => (Math.max(share, 0) / 100) * discount.Valor)
}

/** The amount of the discount given, 0 without one. `added` is the service charge or the delivery fee. */
export function valorDesconto(subtotal: number, added: number): number {
  const discount = jsonDescontos[state.indiceDescontoSelecionado]
  if (!discount) return 0
  const round = fomataValorNumerico
  const typedPercentage = ehPercentualDigitado(discount)
  if (ehDigitado(discount) && !typedPercentage) return round(discount.Valor)
  // A registered amount leaves one cent to pay at least.
  if (discount.PorValor)
    return Math.max(round(discount.Valor > subtotal + 0.01 ? subtotal - 0.01 : discount.Valor), 0)

  const ofSubtotal = typedPercentage
    ? jsonConfiguracoes.CalcularDescontoSubTotal
    : discount.CalcularDescontoSubTotal
  const base = subtotal + (ofSubtotal ? 0 : added)
  return round(typedPercentage ? (base / 100) * discount.Valor : calculaDescontoCadastrado(discount, base))
}
