// The orders of the open cash session and their payments, as the server told them when the view was opened.

import { valorDoItem } from '../../catalogue/amount'
import type { Flag } from '../../core/downloaded/records'
import type { Estornavel } from '../../payments/refund'

/** An item of an order, with all that is known of the order. One without items has a single row. */
export interface CupomEmAberto {
  ID: number
  GUID: string
  Data: string
  Total: number
  Cancelado: Flag
  /** The table or card; the counter and the deliveries have numbers of their own. */
  Mesa: number
  tipoDoc: number
  /** The address that its document was sent to. */
  EmailEnviado?: string | null
  /** Its payments for people: parts between `|L|`, each a name and an amount around `|C|`. */
  FormasDePagamento: string | null

  // Not a sale: a tip, or money into a customer's house account.
  Repique: Flag
  IDCliente?: number | null
  ehCreditoAssinadas?: Flag

  // A delivery. Without a street it was picked up.
  DDD?: string | null
  Telefone?: string | null
  NomeCliente?: string | null
  TipoRua?: string | null
  NomeRua?: string | null
  Numero?: string | null
  OBSEnderecoCliente?: string | null

  // The item
  NomeProduto: string | null
  Obs: string | null
  Qtde: number
  NomeUnidade: string | null
  Preco: number
  FracaoDiferenca?: number
  /** Separated by commas. */
  Adicionais: string | null
  Fracionado: Flag
  DataHoraVenda: string
}

export interface PagamentoEmAberto extends Estornavel {
  IDPedido: number
  GUIDPedido?: string
  TipoFormaPagamento: number
}

export const cupons = {
  jsonCuponsEmAberto: [] as CupomEmAberto[],
  jsonPagamentosEmAberto: [] as PagamentoEmAberto[],
  /** The order that is open: its first row; −1 for none. */
  IndexPedidoSelecionado: -1,
}

/** What an item came to: its price holds what its combo adds. */
export const valorNoCupom = ({ Qtde, Preco, FracaoDiferenca }: CupomEmAberto): number =>
  valorDoItem({ Qtde, Preco, FracaoDiferenca, jsonCombo: null })

export type Cupom = Pick<CupomEmAberto, 'ID' | 'GUID'>

/** A number alone doesn't name an order: any register may begin the numbers anew while this session is open. */
export const mesmoPedido = (one: Cupom, other?: Cupom): boolean =>
  one.ID === other?.ID && one.GUID.toLowerCase() === other.GUID.toLowerCase()

export const pagamentosDoPedido = (pedido: Cupom): PagamentoEmAberto[] =>
  cupons.jsonPagamentosEmAberto.filter(({ IDPedido: ID, GUIDPedido: GUID = pedido.GUID }) =>
    mesmoPedido({ ID, GUID }, pedido),
  )

export const pedidoSelecionado = (): CupomEmAberto | undefined =>
  cupons.jsonCuponsEmAberto[cupons.IndexPedidoSelecionado]

export const ehCreditoAssinadas = ({ IDCliente, ehCreditoAssinadas }: CupomEmAberto): boolean =>
  Number(IDCliente) > 0 && Boolean(ehCreditoAssinadas)
