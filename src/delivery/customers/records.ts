// Customers, their phones and addresses, and the streets that the venue delivers to, in the server's words.
import {
  boolean,
  dateTime,
  flag,
  guid,
  list,
  number,
  optional,
  partial,
  type Read,
  shape,
  text,
} from '../../core/shape'

export const TelefoneCliente = shape({
  /** 0 until the server has it. */
  ID: number,
  GUID: guid,
  DDD: text,
  Telefone: text,
})
export type TelefoneCliente = Read<typeof TelefoneCliente>

export const Rua = shape({
  /** 0 until the server has it. */
  ID: number,
  GUID: guid,
  /** The kind of street: RUA, AVENIDA. */
  Tipo: text,
  Nome: text,
  /** The stretch of the street that the postal code stands for. */
  Complemento: text,
  Bairro: text,
  Cidade: text,
  UF: text,
  CEP: text,
  IBGE: text,
  /** The delivery fee. Absent where nobody has set one: a street that came from the map has none of its own. */
  ...partial({ Taxa: number }),
  /** The venue no longer delivers there. */
  RuaDeletado: optional(flag),
  BairroDeletado: optional(flag),
  CidadeDeletado: optional(flag),
})
export type Rua = Read<typeof Rua>

/** A house on a street. `ID`, `GUID` and `Complemento` are the address's own. */
export const EnderecoCliente = shape({
  ...Rua.fields,
  IDRua: number,
  Numero: text,
  /** 0 where nobody has placed it on a map. */
  Latitude: number,
  Longitude: number,
})
export type EnderecoCliente = Read<typeof EnderecoCliente>

/** One record serves deliveries, house accounts, club members and the consumers of fiscal documents. */
export const Cliente = shape({
  /** 0 until the server has it. */
  ID: number,
  GUID: guid,
  Nome: text,
  /** The phone that the customer was found by, or else the first one. */
  DDD: text,
  Telefone: text,
  IDClienteTelefone: number,
  /** Nothing is delivered to this customer. */
  Restricao: flag,
  /** A CPF or a CNPJ, only its digits. */
  CPF: text,
  RG: text,
  Email: text,
  /** Day and month, with the year where it is known: 05/03/1990. */
  DataNascimento: text,
  /** Told to whoever takes an order. */
  OBS: text,
  CodigoExterno: text,
  PermiteAssinada: boolean,
  LimiteAssinada: number,
  /** In a club: the member's number, the PIN, whether he is only a visitor, and whether he is barred. */
  Matricula: text,
  ...partial({ Senha: text }),
  Avulso: flag,
  Bloqueado: flag,
  MotivoBloqueio: text,
  /** The account of a guest's card: what was put on it at the door is spent here. */
  PrePago: optional(flag),
  DataAtualizacao: dateTime,
  JsonTelefones: list(TelefoneCliente),
  JsonEnderecos: list(EnderecoCliente),
  /** The order that the customer was found by. */
  ...partial({ IDPedido: number, GUIDPedido: guid }),
})
export type Cliente = Read<typeof Cliente>

export const Ponto = shape({ lat: number, lng: number })
export type Ponto = Read<typeof Ponto>

/** Where one fee holds: inside a polygon, or within so many metres of a centre. */
export const AreaEntrega = shape({
  /** The JSON text of a list of points. */
  CoordenadasPoligono: text,
  LatCentro: number,
  LngCentro: number,
  Raio: number,
  ...partial({ TaxaEntrega: number }),
})
export type AreaEntrega = Read<typeof AreaEntrega>

/** A district, with its city. */
export const Localidade = shape({ Cidade: text, UF: text, IBGE: text, Bairro: text })
export type Localidade = Read<typeof Localidade>
