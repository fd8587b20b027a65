// Reports by cash date: which dates there are, and what promoters earned on one.

import { formataValor } from '../../src/core/money'
import { cashSessions } from '../books/cash'
import { dayOf, sessionsAskedFor } from '../books/cash-dates'
import type { Commission } from '../books/promoters'
import { commissionsOf } from '../books/promoters'
import { dateOf } from '../dates'
import { operators } from '../demo/operators'
import { printAtDesk } from '../paper/printing'
import { bold, large, pair, plain, rule } from '../paper/receipt'
import { Refusal } from '../refusal'
import type { Parameters } from '../server/parameters'
import type { Venue } from '../store'

const reportedDays = 90

/** The dates of the last months, newest first; asked for by cash register, each session by itself. */
export function RetornaDatasCaixa(p: Parameters, venue: Venue): string {
  const since = Date.now() - reportedDays * 86_400_000
  const sessions = venue
    .find(cashSessions)
    .filter(({ DataCaixa }) => dateOf(DataCaixa).getTime() >= since)
    .reverse()
  const rows = p.number('IDCaixa')
    ? sessions.map((session) => ({
        Nome: `${dayOf(session)} Caixa ${session.IDCaixa} (${session.ID})`,
        DataCaixaFormatada: dayOf(session),
        IDItem: session.ID,
        GUIDItem: session.GUID,
        IDCaixa: session.IDCaixa,
      }))
    : [...new Set(sessions.map(dayOf))].map((day) => ({ Nome: day, DataCaixaFormatada: day }))
  return JSON.stringify(rows)
}

/** The promoters who earned something, by name, each with his orders: one of them, when the request names him. */
function earners(p: Parameters, venue: Venue): { ID: number; Nome: string; earned: Commission[] }[] {
  const asked = p.number('Promoter')
  const all = commissionsOf(venue, sessionsAskedFor(p, venue))
  return [...new Set(all.map(({ Promoter }) => Promoter))]
    .filter((ID) => asked <= 0 || ID === asked)
    .map((ID) => ({
      ID,
      Nome: venue.get(operators, ID)?.Nome ?? String(ID),
      earned: all.filter(({ Promoter }) => Promoter === ID),
    }))
    .sort((a, b) => a.Nome.localeCompare(b.Nome, 'pt-BR'))
}

export function RetornaPromotersDatasCaixa(p: Parameters, venue: Venue): string {
  return JSON.stringify(earners(p, venue).map(({ ID, Nome }) => ({ ID, Nome })))
}

export function RetornaPedidosPromotersDatasCaixa(p: Parameters, venue: Venue): string {
  return JSON.stringify(earners(p, venue).flatMap(({ earned }) => earned))
}

const otherReceipts = 9

/** One paper for each promoter: he takes it with his money. */
export function PrintPedidosPromotersDatasCaixa(p: Parameters, venue: Venue): string {
  const found = earners(p, venue)
  if (!found.length) throw new Refusal('Nenhuma comissão foi encontrada!')
  for (const { Nome, earned } of found) {
    const sum = (field: keyof Commission) =>
      formataValor(earned.reduce((total, order) => total + order[field], 0))
    const lines = [
      large('COMISSÃO PROMOTER'),
      bold(Nome),
      plain(`Caixa de ${p.text('DataCaixa')}`),
      rule('='),
      ...earned.map(({ IDPedido, Mesa, Realizado }) =>
        pair(`Pedido ${IDPedido} - Mesa/Cartão ${Mesa}`, formataValor(Realizado)),
      ),
      rule('-'),
      pair('Com. Mesa/Cartão', sum('ValorComissaoMesaCartao')),
      pair('Com. Prod.', sum('ValorComissaoProdutos')),
      pair('Com. Total', sum('Realizado')),
    ]
    printAtDesk(venue, p, lines.join(''), otherReceipts)
  }
  return 'OK'
}
