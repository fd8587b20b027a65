// The number of a sale that is being paid.

import { delivery } from '../books/accounts'
import { issueDocument, linesOf } from '../books/documents'
import { bookSaleOnAccounts } from '../books/house-accounts'
import { type PaidItem, payAccount, payItems, type Sale, sales, shortNumber } from '../books/sales'
import { Refusal } from '../refusal'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'

/** Numbers a sale and takes what it pays off its account. A sale that comes again keeps its number. */
function settle(p: Parameters, venue: Venue): Sale {
  const GUID = p.text('GUID')
  if (!GUID) throw new Error('GUID está vazio')
  const before = venue.get(sales, GUID)
  // Sent twice, a sale is what its terminal said last, in whichever order the two arrive.
  const IDPost = p.number('IDPost')
  if (before && IDPost < before.IDPost) return before
  const ID = before?.ID ?? venue.next('pedido')
  const Mesa = p.number('Mesa')
  const telaVenda = p.number('telaVenda')
  const sale: Sale = {
    ID,
    GUID,
    IDPost,
    IDAleatorio: shortNumber(ID),
    Mesa,
    telaVenda,
    IDCaixa: p.number('IDCaixa'),
    Terminal: p.number('IDTerminal'),
    Operador: p.number('IDOperador'),
    Desconto: p.number('Desconto'),
    ServicoMenor: p.number('ValorPagamentoServicoMenor'),
    tipoDoc: p.number('tipoDoc'),
    Pagamentos: p.list('jsonPagamentosSelecionados'),
    Hora: before?.Hora ?? Date.now(),
    Comprovante: before?.Comprovante ?? '',
  }
  venue.put(sales, sale)
  // A delivery only says how it is going to be paid: it is booked with the payments that come back.
  if (telaVenda !== delivery || !Mesa) bookSaleOnAccounts(venue, ID, GUID, sale.Pagamentos)

  const sent = p.list<PaidItem>('jsonItensMesa')
  const GUIDBalcao = p.text('guidBalcao')
  if (sent.some((item) => item.GUIDOriginal)) payItems(venue, sale, !!before, sent)
  else if (Mesa > 0 || (Mesa && GUIDBalcao))
    payAccount(venue, sale, !!before, { Mesa, GUIDBalcao, Tela: telaVenda }, p.text('GuidPedidoMesa'), sent)
  const lines = linesOf(venue, sale, p.list('JsonProdutosVendidos'), p.flag('ComServicoMesa'))
  const issued = { ...sale, Comprovante: issueDocument(venue, p, sale, lines) }
  venue.put(sales, issued)
  return issued
}

export function retornaNumeroPedido(p: Parameters, venue: Venue): string {
  try {
    const { ID, IDAleatorio, Comprovante } = venue.together(() => settle(p, venue))
    return JSON.stringify({ msg: '', ID, IDAleatorio, Comprovante })
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return JSON.stringify({ msg: error.message, ID: 0, IDAleatorio: 0, Comprovante: '' })
  }
}
