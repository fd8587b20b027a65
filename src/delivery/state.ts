// The delivery in hand: for whom it is, and the order once it was recorded.
import type { Flag } from '../terminal/records'

export interface ClienteEntrega {
  Nome: string
  /** Nothing is sold to this customer. */
  Restricao: Flag
}

export interface PedidoEntrega {
  ID: number
  GUID: string
  /** The delivery fee. */
  Taxa: number
  /** The driver, once he has left with the order. */
  Entregador: number | null
  /** The order's name in the application that manages the deliveries, when it came from there. */
  IDAppGestaoEntregas?: string | null
}

export const state = {
  jsonClienteSelecionado: [] as ClienteEntrega[],
  /** Positions of the customer and of his address; −1 for none. */
  indiceClienteSelecionado: -1,
  indiceRuaClienteSelecionado: -1,
  jsonEntregaSelecionada: [] as PedidoEntrega[],
  /** The driver chosen for the step at hand; −1 for none. */
  indiceEntregadorSelecionado: -1,
}

/** Whether the driver is on his way with the order in hand. */
export const EntregadorJaSaiu = (): boolean => Boolean(state.jsonEntregaSelecionada[0]?.Entregador)
