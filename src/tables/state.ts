// The account that is being served: a table, an order card or a counter sale that was set aside, as the venue's
// server holds it.
import type { ComboVendido } from '../catalogue/add-ons'
import type { Flag } from '../terminal/records'

/** An item that was already sent to the server. */
export interface ItemEnviado {
  /** The account that the item is on, and the one where it was ordered. */
  Mesa: number
  MesaOriginal: number
  GUIDBalcao: string | null
  /** The delivery order that it belongs to. */
  IDPedido: number
  GUIDPedido: string | null
  IDProduto: number
  IDSubgrupo: number
  Nome: string
  Qtde: number
  Preco: number
  /** Taken off the item's amount, so that the parts of one item add up to its price. */
  FracaoDiferenca: number
  jsonCombo: ComboVendido | '' | null
  /** 1: the product carries the service charge, of so much percent, and the account pays it. */
  Servico: number
  ValorServico: number
  ComServico: number
  /** Counts towards a card's minimum consumption. */
  Consumacao: Flag
  DataHoraVenda: string
}

/** Something that was already paid of an open account. */
export interface PagamentoParcial {
  Mesa: number
  Valor: number
}

export const state = {
  /** The items on the server, of all accounts that were asked for, and those of the account being served. */
  jsonMovimentacao: [] as ItemEnviado[],
  jsonMesaMovimentacao: [] as ItemEnviado[],
  jsonParcial: [] as PagamentoParcial[],
  /** The first row names the tables grouped under the one being served, separated by `|`. */
  jsonMesasAgrupadas: [] as { MesasAgrupadas: string }[],
  /** The bill was printed and waits for its payment. */
  statusMesaFechada: false,
  /** Whether the account pays the service charge. */
  ComServicoMesa: true,
  /** The names of the table being served and of the one that was typed, when the server led to another. */
  nomeMesaAtual: '',
  nomeMesaOriginal: '',
  /** The name being searched, and the one being given. */
  nomeMesaBuscada: '',
  nomeMesaIncluir: '',
  novoNomeMesa: '',
}
