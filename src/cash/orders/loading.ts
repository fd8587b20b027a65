// The way to the orders view: who may see it, and its two lists.

import { guard } from '../../core/calls'
import { rights } from '../../core/downloaded/rights'
import { waitingIn } from '../../core/records/store'
import { ChamaServicoAjax } from '../../core/server/link'
import { readAll } from '../../core/shape'
import { marcaEstornados } from '../../payments/refunded'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { showForm } from '../../ui/form'
import { Toast } from '../../ui/toast'
import { chamaRetornarDadosVendasGeral, verificaSincronizando, verificaVendasOffLine } from '../open-check'
import { aberturaCaixa, anotaEstornados } from '../session'
import { fecharTelaVisualizaCupons, frmVisualizaCupons } from './screen'
import { CupomEmAberto, cupons, PagamentoEmAberto } from './state'

export function ChamaVisualizaCupons(): void {
  chamaSelecionaPedidosEmAberto()
}

export function chamaSelecionaPedidosEmAberto(it = indiceUsuarioLogado): void {
  // A list that is asked for while a sale is on its way would lack it. One that was refused is no reason to wait.
  if (authorised(rights.viewOrders, 'chamaSelecionaPedidosEmAberto', it) && !verificaSincronizando())
    ChamaServicoAjax('RetornaPedidosEmAberto', 'retornarselecionaPedidosEmAberto', aberturaCaixa.parametros())
}

export function retornarselecionaPedidosEmAberto(texto: string): void {
  cupons.jsonCuponsEmAberto = readAll(CupomEmAberto, texto)
  if (cupons.jsonCuponsEmAberto.length)
    ChamaServicoAjax(
      'RetornaPagamentosEmAberto',
      'retornarselecionaPagamentosEmAberto',
      aberturaCaixa.parametros(),
    )
  else {
    fecharTelaVisualizaCupons()
    // Whoever looks for an order that the server refuses reads why it isn't there.
    if (!verificaVendasOffLine('jsonPedido')) Toast('Nenhum cupom encontrado')
  }
}

export function retornarselecionaPagamentosEmAberto(texto: string): void {
  cupons.jsonPagamentosEmAberto = readAll(PagamentoEmAberto, texto)
  cupons.jsonPagamentosEmAberto.push(...pagamentosACaminho())
  marcaEstornados(cupons.jsonPagamentosEmAberto)
  anotaEstornados(cupons.jsonPagamentosEmAberto)
  guard(() => chamaRetornarDadosVendasGeral('chamaTelaVisualizaCuponsFinal'))
}

/** The server may have an order without its payments: whoever cancels it has to know what to give back. */
function pagamentosACaminho(): PagamentoEmAberto[] {
  const { jsonCuponsEmAberto, jsonPagamentosEmAberto } = cupons
  const rows = [...waitingIn('jsonCaixa')]
    .map(({ record }) => record)
    .filter(
      ({ GUID, GUIDPedido }) =>
        jsonCuponsEmAberto.some((pedido) => pedido.GUID === GUIDPedido) &&
        !jsonPagamentosEmAberto.some((pagamento) => pagamento.GUID === GUID),
    )
    .map((record) => ({ ...record, TipoFormaPagamento: record.Tipo }))
  return readAll(PagamentoEmAberto, JSON.stringify(rows))
}

export const chamaTelaVisualizaCuponsFinal = (): void => showForm(frmVisualizaCupons)
