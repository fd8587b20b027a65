// What a document reader types into whichever field has the focus: parts between bars.
import type { Field } from './fields'

export const temPipe = (texto: string): boolean => texto.split('|').length > 2

/** A phone number without an area code has no more digits than this. */
const localDigits = 8

/** The fields that a scanned record fills. What it lacks is empty. */
export function camposDoDocumento(texto: string): Partial<Record<Field, string>> {
  const [, Nome = '', , phone = '', birth = '', CPF = ''] = texto.split('|')
  const [Dia = '', Mes = '', Ano = ''] = birth.split('/')
  const areaCode = phone.length > localDigits ? 2 : 0
  return { RG: '', CPF, DDD: phone.slice(0, areaCode), Telefone: phone.slice(areaCode), Nome, Dia, Mes, Ano }
}
