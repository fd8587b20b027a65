// Changes to the order in hand: its customer and its address.

import { carregabtVendasRodape } from '../../sales/screen/bars'
import { montaTelaVenda } from '../../sales/screen/order-pad'
import type { Cliente } from '../customers/records'
import { defineClienteSelecionado, recarregaEnderecos } from '../customers/search'
import { clienteAtual, enderecoAtual, guardaEntrega, pedidoAtual, state } from '../state'
import type { PedidoEntrega } from './records'
import { camposDoCliente, camposDoEndereco } from './start'

/** The server has the order as it was: no driver leaves with it before it is finished again. */
function NaoDeixaSairEntregador(): void {
  state.editouEnderecoOuCliente = true
  carregabtVendasRodape()
}

export function mudaPedido(changes: Partial<PedidoEntrega>): void {
  Object.assign(pedidoAtual()!, changes)
  guardaEntrega()
  NaoDeixaSairEntregador()
  montaTelaVenda()
}

/** The customer of the order was saved anew. The order keeps its phone, unless that is gone. */
export function editaClienteSelecionado(saved: Cliente): void {
  const { JsonEnderecos, IDClienteTelefone } = clienteAtual()!
  const {
    ID = saved.IDClienteTelefone,
    DDD = saved.DDD,
    Telefone = saved.Telefone,
  } = saved.JsonTelefones.find(({ ID }) => ID === IDClienteTelefone) ?? {}
  defineClienteSelecionado({ ...saved, JsonEnderecos, IDClienteTelefone: ID, DDD, Telefone })
  mudaPedido(camposDoCliente(clienteAtual()!))
}

export function preparaChamaWsRuasClienteDelivety(): void {
  NaoDeixaSairEntregador()
  recarregaEnderecos()
}

export const mudaEnderecoDoPedido = (): void => mudaPedido(camposDoEndereco(enderecoAtual()))
