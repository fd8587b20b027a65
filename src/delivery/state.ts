// The delivery in hand: for whom it is, and the order once it was recorded.
import type { Flag } from '../core/downloaded/records'

export interface TelefoneCliente {
  ID: number
  DDD: string | number
  Telefone: string
}

export interface EnderecoCliente {
  /** The kind of street, its name, the house and the flat. */
  Tipo: string
  Nome: string
  Numero: string | number
  Complemento: string
}

export interface ClienteEntrega {
  Nome: string
  Telefone: string
  JsonTelefones: TelefoneCliente[]
  /** The one that the order came by. */
  IDClienteTelefone: number
  JsonEnderecos: EnderecoCliente[]
  /** Nothing is sold to this customer. */
  Restricao: Flag
}

export interface PedidoEntrega {
  ID: number
  GUID: string
  /** The delivery fee. */
  Taxa: number
  dataRegistro: string
  /** The minutes that have passed since then, and those that were promised. */
  TempoTotal: number
  TempoEntrega: number
  /** The driver, once he has left with the order. */
  Entregador: number | null
  EntregadorNome: string | null
  /** Where it came from: 0 the phone, else an online platform. */
  IDOnline?: number | null
  /** For whom, and where to; a pick-up has no street. */
  NomeCliente?: string
  TipoRua?: string
  NomeRua?: string
  EnderecoNumero?: string | number
  EnderecoComplemento?: string
  Cidade?: string
  /** The order's name in the application that manages the deliveries, when it came from there. */
  IDAppGestaoEntregas?: string | null
}

export const state = {
  jsonClienteSelecionado: [] as ClienteEntrega[],
  /** Positions of the customer and of his address; −1 for none. */
  indiceClienteSelecionado: -1,
  indiceRuaClienteSelecionado: -1,
  jsonEntregaSelecionada: [] as PedidoEntrega[],
  /** How it is paid. */
  jsonEntregasCaixa: [] as { Nome: string }[],
  /** The driver chosen for the step at hand; −1 for none. */
  indiceEntregadorSelecionado: -1,
  /** Of the order on the board whose courier is asked for: whether one was called, and which app gave its quote. */
  jaChamouDeliveryApp: false,
  DeliveryAppOrcamento: '',
}

/** Whether the driver is on his way with the order in hand. */
export const EntregadorJaSaiu = (): boolean => Boolean(state.jsonEntregaSelecionada[0]?.Entregador)
