// A guest as the door search finds them.
import { boolean, guid, number, optional, type Read, shape, text } from '../../core/shape'
import { capitalize } from '../../core/text'

/** A registration at the door, with its guest. */
export const ClienteProcurado = shape({
  GUID: guid,
  IDCliente: number,
  Cartao: number,
  DataEntrada: text,
  NomeCliente: text,
  /** The CPF. */
  Documento: optional(text),
  RG: optional(text),
  DDD: optional(text),
  Telefone: optional(text),
  TelefoneCompleto: optional(text),
  Nascimento: optional(text),
  /** Set for a man. */
  Sexo: boolean,
  SexoTexto: text,
  ValorConsumacao: number,
  Limite: number,
  PrePago: boolean,
  /** The card was paid: its guest is on the way out. */
  Recebido: boolean,
  /** The card is blocked; the guest is, as a person. */
  Bloqueado: boolean,
  BloqueadoCliente: boolean,
})
export type ClienteProcurado = Read<typeof ClienteProcurado>

export type Coluna = keyof ClienteProcurado

/** Whose card a keypad or a menu asks about. */
export const cartaoDe = ({ Cartao, NomeCliente }: ClienteProcurado): string =>
  `Cartão ${Cartao} - ${capitalize(NomeCliente)}`
