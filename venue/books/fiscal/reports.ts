// What the fiscal menu shows and files. The law prescribes layouts that a back office knows: these are plain listings, and
// say that they are tests.
import { quantidadeDoItem } from '../../../src/catalogue/items'
import { fomataValorNumerico, formataValor, sumOf } from '../../../src/core/money'
import { telas } from '../../../src/core/state'
import { dateOf, dayAndTime } from '../../dates'
import { records, type Venue } from '../../store'
import { accounts } from '../accounts'
import { total } from '../closings'
import { amountOf, itemsOf } from '../items'
import { transfers } from '../orders'
import { deliveries } from '../records'
import { type FiscalDocument, fiscalDocuments, nameOf } from './documents'

/** A title, the mark of a test, and the rows or the word that there are none. */
export const listing = (title: string, rows: readonly string[]): string[] => [
  title,
  'RELATÓRIO DE TESTE, SEM VALOR FISCAL',
  '',
  ...(rows.length ? rows : ['Nenhum registro']),
]

const quantity = (Qtde: number): string => quantidadeDoItem(fomataValorNumerico(Qtde, 3), false)

export function openTables(venue: Venue): string[] {
  const open = venue
    .find(accounts, { Principal: 0 })
    .filter(({ Mesa, Tela }) => Mesa > 0 && Tela !== telas.entrega)
  const rows = open
    .sort((a, b) => a.Mesa - b.Mesa)
    .flatMap((account) => {
      const ordered = itemsOf(venue, account)
      if (!ordered[0]) return []
      const amount = sumOf(ordered, amountOf)
      return [
        `Mesa ${account.Mesa}  ${dayAndTime(new Date(ordered[0].Hora))}  R$ ${formataValor(amount)}`,
        ...ordered.map(({ Qtde, Nome }) => `  ${quantity(Qtde)} ${Nome}`),
      ]
    })
  return listing('MESAS ABERTAS', rows)
}

/** How many transfers the report goes back. */
const lastTransfers = 200

export const tableTransfers = (venue: Venue): string[] =>
  listing(
    'TRANSFERÊNCIAS ENTRE MESAS',
    venue
      .latest(transfers, {}, lastTransfers)
      .flatMap(({ Hora, Origem, Mesa, Qtde, Nome }) => [
        `${dayAndTime(new Date(Hora))}  ${Origem > 0 ? Origem : 'Balcão'} para ${Mesa}`,
        `  ${quantity(Qtde)} ${Nome}`,
      ]),
  )

/** From the first moment on, and before the second. */
export type Period = readonly [from: Date, until: Date]
const within = (date: Date, [from, until]: Period): boolean => date >= from && date < until

const issuedIn = (venue: Venue, period: Period): FiscalDocument[] =>
  venue.find(fiscalDocuments).filter(({ Hora, Cancelado }) => !Cancelado && within(new Date(Hora), period))

/** What left the stock with a document: of the given products, or of all without any. */
export function stockMoved(venue: Venue, period: Period, products: readonly string[]): string[] {
  const lines = issuedIn(venue, period)
    .flatMap(({ Itens }) => Itens)
    // A fee or a tip is no product.
    .filter(({ IDProduto }) => IDProduto > 0 && (!products.length || products.includes(String(IDProduto))))
  return [...new Map(lines.map(({ IDProduto, Nome }) => [IDProduto, Nome]))].map(([ID, Nome]) => {
    const sold = lines.filter(({ IDProduto }) => IDProduto === ID)
    const Qtde = sumOf(sold, (line) => line.Qtde)
    return `${Nome}: ${quantity(Qtde)}, R$ ${formataValor(total(sold))}`
  })
}

/** The documents that name one of the given consumers, or any without one given. */
export const identifiedSales = (venue: Venue, period: Period, documents: readonly string[]): string[] =>
  issuedIn(venue, period)
    .filter(({ CPF }) => CPF && (!documents.length || documents.includes(CPF)))
    .map((document) => `${document.CPF}: ${nameOf(document)}, R$ ${formataValor(document.Total)}`)

/** The deliveries that a platform sent. */
export const outsideOrders = (venue: Venue, period: Period): string[] =>
  venue
    .find(deliveries)
    .filter(
      ({ IDOnline, dataRegistro }) => Number(IDOnline) > 0 && within(dateOf(String(dataRegistro)), period),
    )
    .map(({ ID, IDOnline, NomeCliente }) => `Pedido ${ID}, plataforma ${IDOnline}: ${NomeCliente}`)

export const fiscalFiles = records('arquivosFiscais', (file: { Nome: string; Texto: string }) => file.Nome)
