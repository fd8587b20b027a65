// Delivery orders and their planned payments, in the server's words.
import type { ClienteAssinada } from '../../checkout/payments'
import type { Flag } from '../../core/downloaded/records'

/** Where an order came from (`IDOnline`). */
export const origens = { telefone: 0, plavio: 1, ifood: 2, uber: 3, rappi: 4, wabiz: 5 } as const

export const nomeDaOrigem = (IDOnline: number): string =>
  ['Telefone', 'Plavio', 'iFood', 'Uber', 'Rappi', 'Wb'][IDOnline] ?? 'Telefone'

/** What names an order: numbers alone come back after a while. */
export interface ChavePedido {
  IDPedido: number
  GUIDPedido: string
}

/** What an order says of itself, in hand as on the board. */
export interface DadosEntrega extends ChavePedido {
  IDCliente: number
  NomeCliente: string
  DDD: string
  Telefone: string
  CPF: string
  /** How the consumer gets the fiscal document: one of `danfe`. */
  TipoDanfeNFCe: number
  OBSPedido: string

  /** The address. Without a district the customer picks the order up. */
  IDClienteRua: number
  TipoRua: string
  NomeRua: string
  Bairro: string | null
  Cidade: string
  UF: string
  Latitude: number
  Longitude: number
  Taxa: number
  IDDesconto: number | null
  ValorDesconto: number

  /** The minutes that were promised, and those that have passed. */
  TempoEntrega: number
  TempoTotal: number
  /** The driver, once he has left with the order. */
  Entregador: number | null
  EntregadorNome: string
  /** When he left, or when the customer was called to the counter. */
  DataSaida: string | null
  Retornou: number
  /** The fiscal document, once there is one. */
  IDNSUFiscal: number | null

  IDOnline: number
  /** The courier app that is to be called; below 0 for none. */
  DeliveryApp: number
  JaChamouDeliveryApp: boolean
  /** The order's name in the application that manages the deliveries, when it came from there. */
  IDAppGestaoEntregas: string | null
}

export interface PedidoEntrega extends DadosEntrega {
  /** The same as `IDPedido` and `GUIDPedido`. The number is 0 until the order is finished for the first time. */
  ID: number
  GUID: string
  Data: string
  dataRegistro: string
  Upload: 0 | 1
  Impresso: 0 | 1
  Operador: number
  IDCaixa: number
  IDClienteTelefone: number
  GUIDClienteTelefone: string
  GUIDClienteRua: string
  EnderecoNumero: string
  EnderecoComplemento: string
  IBGE: string
  CEP: string
  /** Who allowed the discount. */
  IDOperadorDesconto?: number
  /** The courier's quote that the fee came from. */
  IDOrcamentoAppDelivery: string
  /** 0: to be exported to the application that manages the deliveries. */
  ExportarAppGestaoEntregas: number

  // Each finish is one sending: the order, its payments and its new lines, one record a request.
  Versao: number
  GuidImpressao: string
  /** How many payments and lines go with it: the server prints once it has them all. */
  Registros: number
  Terminal: string
}

/** How the customer is going to pay. No money is booked before the order is received. */
export interface PagamentoEntrega extends ChavePedido {
  ID: number
  GUID: string
  IDFormaPagamento: number
  Nome: string
  Valor: number
  ClienteAssinada: ClienteAssinada | ''
  IDOperadorCortesia?: number
  MotivoCortesia?: string
  PagoOnLine: Flag
  OBSIfood: string
  Terminal: number | string
  IdentificacaoIntermediador?: string
  /** A Pix, and whether it arrived. */
  IDTipoAplicacao?: number
  AplicacaoOK?: boolean
  jsonResult?: string
  GUIDMP?: string
}

/** An order on the board: the first of its items, each of which says all this of it. */
export interface LinhaEntrega extends DadosEntrega {
  Numero: string
  OBSEnderecoCliente: string
  TempoTotalFormatado: string
  TempoRestante: string
  /** When the customer wants it; empty for as soon as possible. */
  DataCombinada?: string | null
  HoraCombinada?: string | null
  DataSaidaFormatada: string
  DataFormatada: string
  OperadorNome: string
  Origem: string
  /** Why the platform sends the order back. */
  IfoodReturnCode: string | null
  /** 1 while the platform asks for another address. */
  StatusTrocaEnderecoEntregaFacil: number
  EnderecoSolicitadoEntregaFacil: string
  /** 1 a courier was called, 2 he has accepted. */
  DeliveryAppStatus: number
  DeliveryAppStatusErro: string | null
  DeliveryAppStatusTexto: string
  /** The app whose courier was called, and its number for the call. */
  DeliveryAppOrcamento: string
  IDAppDelivery: string
  DeliveryAppTrack_url: string
  StatusAppGestaoEntregas: string
}

/** An order on the screen that receives from drivers. */
export interface PedidoAReceber
  extends Pick<
    PedidoEntrega,
    keyof ChavePedido | 'NomeCliente' | 'Entregador' | 'EntregadorNome' | 'IDNSUFiscal' | 'Versao'
  > {
  Total: number
}

/** Which orders that screen lists. */
export const tiposRecebimento = { Entregador: 0, Balcao: 1, Saíram: 2, Todos: 3 } as const
