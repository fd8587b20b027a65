// Fiscal documents of paid sales. This venue is registered with no tax office: its documents are for trying, and say so
// at the top and at the foot.
import { fomataValorNumerico, formataValor, MultiplicaValorNumerico } from '../../src/core/money'
import { dayAndTime } from '../dates'
import { products } from '../demo/menu'
import { bold, inverse, large, pair, plain, rule } from '../paper/receipt'
import type { Venue } from '../store'
import { amountOf, items } from './items'
import type { Sale } from './sales'

/** The kinds that the server issues. The note of a micro-entrepreneur is written by hand. */
const names: Record<number, string> = { 1: 'SAT', 2: 'NFC-e', 4: 'ECF', 5: 'NF-e' }

/** Something that was sold, with the service charge that it bears. */
interface Line {
  Nome: string
  Qtde: number
  Valor: number
  Servico: number
}

interface Sold {
  IDProduto: number
  Qtde: number
  Preco: number
  FracaoDiferenca?: number
}

/** What a sale sold: the items of its account, or else what the cart held. */
export function linesOf(
  venue: Venue,
  { GUID }: Pick<Sale, 'GUID'>,
  sold: readonly Sold[],
  withService: boolean,
): Line[] {
  const ofAccount = venue.find(items, { Venda: GUID })
  if (!ofAccount.length)
    return sold.map(({ IDProduto, Qtde, Preco, FracaoDiferenca = 0 }) => ({
      Nome: venue.get(products, IDProduto)?.Nome ?? String(IDProduto),
      Qtde,
      Valor: fomataValorNumerico(MultiplicaValorNumerico(Qtde, Preco) - FracaoDiferenca),
      Servico: 0,
    }))
  return ofAccount.map((item) => ({
    Nome: item.Nome,
    Qtde: item.Qtde,
    Valor: amountOf(item),
    Servico: withService && item.Servico === 1 ? (amountOf(item) / 100) * item.ValorServico : 0,
  }))
}

const money = (name: string, amount: number): string => (amount ? pair(name, formataValor(amount)) : '')
const total = (amounts: readonly number[]): number =>
  fomataValorNumerico(amounts.reduce((sum, amount) => sum + amount, 0))

/** The document of a sale as text for a printer; empty for kinds that are issued elsewhere or not at all. */
export function testDocument(sale: Omit<Sale, 'Comprovante'>, lines: readonly Line[], CPF: string): string {
  const name = names[sale.tipoDoc]
  if (!name) return ''
  const subtotal = total(lines.map(({ Valor }) => Valor))
  const service = total([...lines.map(({ Servico }) => Servico), sale.ServicoMenor])
  const due = fomataValorNumerico(subtotal + service - sale.Desconto)
  const kept = sale.Pagamentos.map(({ Valor, ValorMaior }) => Valor - Number(ValorMaior))
  return [
    inverse('DOCUMENTO DE TESTE'),
    large(name),
    plain(`Pedido ${sale.ID}  ${dayAndTime(new Date(sale.Hora))}`),
    plain(CPF ? `Consumidor: ${CPF}` : 'Consumidor não identificado'),
    rule('-'),
    ...lines.map(({ Nome, Qtde, Valor }) =>
      pair(`${String(Qtde).replace('.', ',')} ${Nome}`.slice(0, 30), formataValor(Valor)),
    ),
    rule('-'),
    money('Subtotal', subtotal),
    money('Serviço', service),
    money('Desconto', -sale.Desconto),
    bold(`TOTAL R$ ${formataValor(due)}`),
    ...sale.Pagamentos.map(({ Nome, Valor }) => pair(Nome, formataValor(Valor))),
    money('Troco', Math.max(fomataValorNumerico(total(kept) - due), 0)),
    inverse('SEM VALOR FISCAL'),
    // Terminals leave the drawer to the document.
    sale.Pagamentos.some(({ Tipo }) => Tipo === 1) ? '<g></g>' : '',
  ].join('')
}
