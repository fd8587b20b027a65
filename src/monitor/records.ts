// What the venue's server tells a monitor: orders, their items, and what is to be made of each product.
import type { Flag } from '../core/downloaded/records'
import { groupsOf } from '../core/lists'

/** An order at one place of production. */
export interface PedidoMonitor {
  ID: number
  IDPedido: number | null
  /** Shared by the records of one order. */
  IDPedidoControle: number
  GUIDPedido: string | null
  Mesa: number | null
  telaVenda: number
  /** How long it has been waiting, in the server's unit. */
  tempoPedido: number
  /** Where the holder of a card sits. */
  naMesa: number | string | null
  atendentePedido: string | null
  clientePedido: string | null
  enderecoPedido: string | null
  Cancelado: Flag
  MotivoCancelamento: string | null
  RetiradaBalcao: number | string | null
  /** The note of a delivery, and that of any other order. */
  Observacao: string | null
  OBS: string | null
}

export interface ItemMonitor {
  ID: number
  /** The `ID` of its order's record. */
  IDMonitor: number
  IDPedidoControle: number
  Mesa: number | null
  Nome: string
  Qtde: number
  IDFracao: number
  Finalizado: Flag
  Deletado: Flag
  tempoPedido: number
  /** After so long it wants attention, and after so long it is late. */
  MonitorTempoAlerta: number
  MonitorTempoProducao: number
  /** Several are separated by commas, here and in the transfers. */
  Obs: string | null
  HistoricoTransferencia: string | null
  jsonCombo: string | null
  Cartao: number
  NomePortaria: string | null
}

export interface TotalMonitor {
  Nome: string
  Obs: string | null
  Qtde: number
  IDFracao: number
}

/** An order as its card shows it. */
export interface Pedido extends PedidoMonitor {
  produtosPedido: readonly ItemMonitor[]
}

/** A card for each order, with its items. With all places shown, the records of one order that follow each other are one. */
export function juntaPedidos(
  pedidos: readonly PedidoMonitor[],
  itens: readonly ItemMonitor[],
  todos: boolean,
): Pedido[] {
  const orderOf = ({ IDPedidoControle, Mesa }: PedidoMonitor | ItemMonitor) => `${IDPedidoControle}/${Mesa}`
  const itemsOf = groupsOf(itens, (item) => (todos ? orderOf(item) : item.IDMonitor))
  return pedidos
    .filter((pedido, index) => !(todos && index && orderOf(pedido) === orderOf(pedidos[index - 1]!)))
    .map((pedido) => {
      const produtosPedido = itemsOf(todos ? orderOf(pedido) : pedido.ID)
      // A table's order has no record that could be cancelled: it is cancelled when all of its items are.
      const emptied = !pedido.GUIDPedido && produtosPedido.every(({ Deletado }) => Deletado)
      return { ...pedido, produtosPedido, Cancelado: Boolean(pedido.Cancelado) || emptied }
    })
}
