// The guests that the door search found, and what of one of them is being changed.
import { boolean, guid, number, optional, type Read, shape, text } from '../../core/shape'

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

export const search = {
  jsonProcuraClientesPortaria: [] as ClienteProcurado[],
  /** The registration that the questions on the screen are about. */
  escolhido: undefined as ClienteProcurado | undefined,
}
