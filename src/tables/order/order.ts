// The cart in the server's words: the items that an account is about to get, and the movements kept of them.

import { produtoDoItem } from '../../catalogue/items'
import { jsonOperadores } from '../../core/downloaded/records'
import { ehPDV, ehTerminalLancamento } from '../../core/downloaded/terminal-kind'
import type { Movimentacao } from '../../core/records/kinds'
import { keep } from '../../core/records/store'
import { configTerminal, ehBalcao } from '../../core/state'
import { store, stored } from '../../core/storage'
import { createUUID } from '../../core/text'
import { itensDaMesa, retGUIDBalcaoAtual, retMesaAtual, retNomeBalcaoAtual } from '../../sales/account'
import { JCarrinho } from '../../sales/cart'
import { servicoDoProduto } from '../../sales/service-charge'
import { indiceUsuarioLogado } from '../../terminal/operators'
import { state } from '../state'

type Movement = Omit<Movimentacao, 'GuidImpressao'>
type OrderFields = 'IDPedido' | 'GuidPedido'
/** An item on its way to an account. The server makes the orders of the counter itself. */
type ItemMesa = Omit<Movement, OrderFields> &
  Partial<Pick<Movement, OrderFields>> & {
    /** The account that was in sight: by now other guests may sit at its number. */
    GUIDConta?: string
  }

/** Where something was sold: 1 a cash register, 11 an order terminal, 2 an order pad. */
export const retornaOrigemTPD = (): Movimentacao['OrigemTPD'] =>
  ehPDV() ? 1 : ehTerminalLancamento() ? 11 : 2

export function nextOrder(): number {
  const ID = Number(stored('IDPedidoMesa') ?? 0) + 1
  store('IDPedidoMesa', ID)
  return ID
}

const operatorAt = (it: number): number | undefined => jsonOperadores[it]?.ID

/** The cart, account by account. Each account gets an order of its own, and whoever serves stands on its items. */
function cartByAccount(itAtendente: number, newGUID: () => string): Movement[] {
  const Operador = operatorAt(indiceUsuarioLogado) ?? 0
  const accounts = new Set(JCarrinho.map(({ Mesa }) => Mesa))
  return [...accounts].flatMap((account) => {
    const [ID, GUID] = [nextOrder(), newGUID()]
    return JCarrinho.filter(({ Mesa }) => Mesa === account).map((item) => ({
      ...item,
      jsonCombo: 'Niveis' in item.jsonCombo ? item.jsonCombo : null,
      telaVenda: stored('telaVenda') ?? '',
      Impresso: !ehBalcao() && !state.printProdutosMesa ? 3 : 0,
      IDPedido: ID,
      GuidPedido: GUID,
      ...(ehBalcao() && { GUIDBalcao: retGUIDBalcaoAtual(), NomeBalcao: retNomeBalcaoAtual() }),
      Terminal: configTerminal(),
      GUID: createUUID(),
      Upload: 0,
      Deletado: 0,
      Operador,
      Atendente: operatorAt(itAtendente) ?? Operador,
      ...servicoDoProduto(produtoDoItem(item)),
      naMesa: state.naMesa[account] ?? '',
      OrigemTPD: retornaOrigemTPD(),
    }))
  })
}

/** Whose account the lines at a number are for. Those of a table that was left are for the guests who sat there then. */
const contaDe = (Mesa: number): string | undefined =>
  Mesa === retMesaAtual(false) ? itensDaMesa(Mesa)[0]?.GUIDConta : state.contasAbertas[Mesa]

/** The items of the cart for the accounts that they were sold on, served by the operator at a position. */
export const AdicionaMesa = (itAtendenteMesa = state.indiceAtendenteMesa): ItemMesa[] =>
  cartByAccount(itAtendenteMesa, createUUID).map(({ IDPedido, GuidPedido, ...item }) =>
    ehBalcao() ? item : { ...item, IDPedido, GuidPedido, GUIDConta: contaDe(item.Mesa) || undefined },
  )

/** Records what was sold on an account. The server has these items already. */
export const AdicionaMovimentacao = (GuidImpressao = '', GUIDPedido = createUUID()): Promise<void> =>
  keep({
    jsonMovimentacaoLocal: cartByAccount(indiceUsuarioLogado, () => GUIDPedido).map((item) => ({
      ...item,
      Upload: 1,
      GuidImpressao,
    })),
  })

/** The new lines of a delivery order, which reach the server as records. */
export const movimentacaoDaEntrega = (pedido: {
  ID: number
  GUID: string
  GuidImpressao: string
}): Movimentacao[] =>
  cartByAccount(indiceUsuarioLogado, () => pedido.GUID).map((item) => ({
    ...item,
    IDPedido: pedido.ID,
    GuidImpressao: pedido.GuidImpressao,
  }))
