// What terminals record and send one by one, again when they got no answer: the first copy of a record stays, since
// the venue may have gone on working with it.
import { readDate } from '../../src/core/dates'
import { dateOf, wireDate } from '../dates'
import { type Kind, records, type Venue } from '../store'

export interface Sent {
  GUID: string
  [field: string]: unknown
}

const sent = (name: string, ...by: string[]) => records(name, (record: Sent) => record.GUID, { by })

export const items = sent('itensVendidos', 'GUIDPedido')
export const deliveries = sent('entregas')
export const deliveryPayments = sent('pagamentosEntregas', 'GUIDPedido')
export const movements = sent('movimentacoes', 'GuidPedido')
/** Texts for the print places, in the markup of the printers. */
export const printJobs = sent('impressos', 'IDLocalImpressao')

/** Adds a record, unless it is there. Its dates are kept as the server gives them back. */
export function add<T extends Sent>(venue: Venue, kind: Kind<T>, record: T): void {
  if (venue.get(kind, record.GUID)) return
  const read = ['Data', 'DataCaixa', 'DataFechamento'].flatMap((field) => {
    const date = readDate(String(record[field] ?? ''))
    return date ? [[field, wireDate(date)]] : []
  })
  venue.put(kind, { ...record, ...Object.fromEntries(read), dataRegistro: wireDate() })
}

/** Papers are most of what a venue would keep, and nobody looks for one after a week. */
const paperLife = 7 * 24 * 60 * 60 * 1000

export function addPrintJob(venue: Venue, job: Sent): void {
  add(venue, printJobs, job)
  venue.prune(
    printJobs,
    ({ dataRegistro }) => dateOf(String(dataRegistro)).getTime() < Date.now() - paperLife,
  )
}

/** What a card terminal or the card program answered. */
interface Log {
  ID: number
  Servico: 'POS' | 'TEF'
  IDTerminal: string
  Texto: string
}

export const paymentLogs = records('logsPagamento', (log: Log) => log.ID)
/** The last one of each terminal and service. */
const lastLogs = records('ultimosLogsPagamento', (log: Log) => `${log.Servico} ${log.IDTerminal}`)

/** Logs carry no identity: one that says word for word what the last one said is that one, sent again. */
export function addLog(venue: Venue, log: Omit<Log, 'ID'>): string {
  const last = venue.get(lastLogs, `${log.Servico} ${log.IDTerminal}`)
  if (last?.Texto === log.Texto) return String(last.ID)
  const added = { ID: venue.next('logsPagamento'), ...log }
  venue.put(paymentLogs, added)
  venue.put(lastLogs, added)
  return String(added.ID)
}
