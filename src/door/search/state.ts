// The guests that the door search found, and what of one of them is being changed.

/** A registration at the door, with its guest. */
export interface ClienteProcurado {
  GUID: string
  IDCliente: number
  Cartao: number
  DataEntrada: string
  NomeCliente: string
  /** The CPF. */
  Documento: string | null
  RG: string | null
  DDD: string | null
  Telefone: string | null
  TelefoneCompleto: string | null
  Nascimento: string | null
  /** Set for a man. */
  Sexo: boolean
  SexoTexto: string
  ValorConsumacao: number
  Limite: number
  PrePago: boolean
  /** The card is blocked; the guest is, as a person. */
  Bloqueado: boolean
  BloqueadoCliente: boolean
}

export type Coluna = keyof ClienteProcurado

export const search = {
  jsonProcuraClientesPortaria: [] as ClienteProcurado[],
  /** The registration that the questions on the screen are about. */
  escolhido: undefined as ClienteProcurado | undefined,
}
