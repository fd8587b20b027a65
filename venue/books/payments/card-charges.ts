// What the card networks know of the cards that the venue's pinpad and driven terminals have read. These are their books,
// not the venue's: at the end of the day the two must agree.
import { EventEmitter, once } from 'node:events'
import { records, type Venue } from '../../store'

export interface CardCharge {
  NSU: number
  /** Who read the card: the card program, the TEF hub, or a terminal that the server drives. */
  Meio: 'TEF' | 'Hub' | 'ElginPay' | 'Point'
  Valor: number
  /** The register's name for it: a request that arrives twice charges once. */
  GUID?: string
  /** Debit, credit: as it was asked for. */
  Tipo: string
  /** Only the card program holds an approved charge open until it is confirmed. */
  Situacao: 'aguardando' | 'recusada' | 'aprovada' | 'confirmada' | 'desfeita' | 'cancelada'
  /** Empty until the customer has shown a card. */
  Bandeira: string
  /** The card has no chip: the cashier is asked about it. */
  Tarja?: boolean
  /** The card program's numbers of the sale, and of its cancellation. */
  Sequencial?: number
  SequencialCancelamento?: number
  Hora: number
}

export const cardCharges = records('cobrancasCartao', (charge: CardCharge) => charge.NSU, {
  by: ['Situacao', 'Sequencial', 'GUID'],
})

export const authorisationOf = ({ NSU }: CardCharge): string =>
  String((NSU * 7919) % 1_000_000).padStart(6, '0')

export type Asked = Pick<CardCharge, 'Meio' | 'Valor' | 'Tipo' | 'Sequencial' | 'GUID'>

/** Has the customer asked for a card. */
export function askForCard(venue: Venue, asked: Asked): CardCharge {
  const [known] = asked.GUID ? venue.find(cardCharges, { GUID: asked.GUID }) : []
  if (known) return known
  const NSU = 100_000 + venue.next('nsu')
  const charge: CardCharge = { NSU, ...asked, Situacao: 'aguardando', Bandeira: '', Hora: Date.now() }
  venue.put(cardCharges, charge)
  return charge
}

const changes = new WeakMap<Venue, EventEmitter>()
function changesOf(venue: Venue): EventEmitter {
  const emitter = changes.get(venue) ?? new EventEmitter()
  changes.set(venue, emitter)
  return emitter
}

export function changeCharge(venue: Venue, NSU: number, change: Partial<CardCharge>): CardCharge {
  const changed = { ...venue.get(cardCharges, NSU)!, ...change }
  venue.put(cardCharges, changed)
  changesOf(venue).emit(String(NSU), changed)
  return changed
}

/** What the customer does: shows a card of a brand, or none, which declines. Only a charge that waits takes it. */
export function showCard(venue: Venue, NSU: number, Bandeira = '', Tarja = false): void {
  const charge = venue.get(cardCharges, NSU)
  if (charge?.Situacao !== 'aguardando') return
  const approved = charge.Meio === 'TEF' ? 'aprovada' : 'confirmada'
  changeCharge(venue, NSU, { Situacao: Bandeira ? approved : 'recusada', Bandeira, Tarja })
}

/** The charge, once it no longer waits for the customer. */
export async function cardShown(venue: Venue, NSU: number): Promise<CardCharge> {
  const charge = venue.get(cardCharges, NSU)!
  return charge.Situacao === 'aguardando' ? (await once(changesOf(venue), String(NSU)))[0] : charge
}

/** Gives back a charge that a reader took; absent when it took none. Asked again, it gives nothing more. */
export function refundCard(venue: Venue, Meio: CardCharge['Meio'], NSU: unknown): CardCharge | undefined {
  const charge = venue.get(cardCharges, Number(NSU) || 0)
  const wasTaken = charge?.Meio === Meio && ['confirmada', 'cancelada'].includes(charge.Situacao)
  return wasTaken ? changeCharge(venue, charge.NSU, { Situacao: 'cancelada' }) : undefined
}
