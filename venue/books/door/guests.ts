// The guests that the door knows, from one night to the next.
import { Refusal } from '../../refusal'
import { records, type Venue } from '../../store'

export interface Guest {
  ID: number
  GUID: string
  Nome: string
  /** Digits alone, however it was typed, and of an RG or a passport its letters too. */
  CPF: string
  RG: string
  DDD: string
  Telefone: string
  DataNascimento: string | null
  /** Set for a man. */
  Sexo: boolean
  Bloqueado: boolean
  MotivoBloqueio: string
}

export const guests = records('clientesPortaria', (guest: Guest) => guest.ID, {
  by: ['CPF', 'RG', 'Telefone'],
})

/** The same for whoever types it with dots or without: a blocked guest isn't a new one. */
export const plainRG = (typed: string): string => typed.replace(/[^\p{L}\d]/gu, '').toUpperCase()

/** Who won't tell his number is given one of nines, and so is the next one like him: it finds neither. */
export const isMadeUp = (Telefone: string): boolean => /^(\d)\1*$/.test(Telefone)

/** Keeps a guest, unless a document or the phone is another one's. The desk looks a refused phone up. */
export function keepGuest(venue: Venue, guest: Guest): void {
  const { ID, CPF, DDD, Telefone } = guest
  const otherWith = (fields: Partial<Guest>) => venue.find(guests, fields).find((other) => other.ID !== ID)
  const ofPhone = !isMadeUp(Telefone) && otherWith({ Telefone, DDD })
  if (ofPhone) throw new Refusal(`TELEFONE já cadastrado para ${ofPhone.Nome}`)
  const ofDocument = CPF && otherWith({ CPF })
  if (ofDocument) throw new Refusal(`CPF já cadastrado para ${ofDocument.Nome}`)
  venue.put(guests, guest)
}
