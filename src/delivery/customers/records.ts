// Customers, their phones and addresses, and the streets that the venue delivers to, in the server's words.
import type { Flag } from '../../core/downloaded/records'

export interface TelefoneCliente {
  /** 0 until the server has it. */
  ID: number
  GUID: string
  DDD: string
  Telefone: string
}

export interface Rua {
  /** 0 until the server has it. */
  ID: number
  GUID: string
  /** The kind of street: RUA, AVENIDA. */
  Tipo: string
  Nome: string
  /** The stretch of the street that the postal code stands for. */
  Complemento: string
  Bairro: string
  Cidade: string
  UF: string
  CEP: string
  IBGE: string
  /** The delivery fee. */
  Taxa: number
  /** The venue no longer delivers there. */
  RuaDeletado?: Flag
  BairroDeletado?: Flag
  CidadeDeletado?: Flag
}

/** A house on a street. `ID`, `GUID` and `Complemento` are the address's own. */
export interface EnderecoCliente extends Rua {
  IDRua: number
  Numero: string
  /** 0 where nobody has placed it on a map. */
  Latitude: number
  Longitude: number
}

/** One record serves deliveries, house accounts, club members and the consumers of fiscal documents. */
export interface Cliente {
  /** 0 until the server has it. */
  ID: number
  GUID: string
  Nome: string
  /** The phone that the customer was found by, or else the first one. */
  DDD: string
  Telefone: string
  IDClienteTelefone: number
  /** Nothing is delivered to this customer. */
  Restricao: Flag
  /** A CPF or a CNPJ, only its digits. */
  CPF: string
  RG: string
  Email: string
  /** Day and month, with the year where it is known: 05/03/1990. */
  DataNascimento: string
  /** Told to whoever takes an order. */
  OBS: string
  CodigoExterno: string
  PermiteAssinada: boolean
  LimiteAssinada: number
  /** In a club: the member's number, the PIN, whether he is only a visitor, and whether he is barred. */
  Matricula: string
  Senha?: string
  Avulso: Flag
  Bloqueado: Flag
  MotivoBloqueio: string
  /** The account of a guest's card: what was put on it at the door is spent here. */
  PrePago?: Flag
  DataAtualizacao: string
  JsonTelefones: TelefoneCliente[]
  JsonEnderecos: EnderecoCliente[]
  /** The order that the customer was found by. */
  IDPedido?: number
  GUIDPedido?: string
}

/** Where one fee holds: inside a polygon, or within so many metres of a centre. */
export interface AreaEntrega {
  /** The JSON text of a list of points. */
  CoordenadasPoligono: string
  LatCentro: number
  LngCentro: number
  Raio: number
  TaxaEntrega: number
}

export interface Ponto {
  lat: number
  lng: number
}

/** A district, with its city. */
export type Localidade = Pick<Rua, 'Cidade' | 'UF' | 'IBGE' | 'Bairro'>
