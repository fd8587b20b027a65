// Deliveries, and the application that manages them for the venue.
import type { Parameters } from '../server/parameters'
import { records, type Venue } from '../store'

interface ManagedOrder {
  UIDPedido: string
  Status: string
}
const managedOrders = records('pedidosGestaoEntregas', (order: ManagedOrder) => order.UIDPedido)

export function ExportaStatusPedidoGestaoApp(p: Parameters, venue: Venue): string {
  const UIDPedido = p.text('UIDPedido')
  if (!UIDPedido) return '0'
  venue.put(managedOrders, { UIDPedido, Status: p.text('Status') })
  return '1'
}
