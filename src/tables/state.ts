// The accounts as the venue's server holds them: tables, order cards, and counter sales that were set aside.

import type { Flag } from '../core/downloaded/records'
import type { ComboVendido } from '../core/records/items'
import type { DoCaixa } from '../core/records/kinds'

/** How an account stands, as far as its bill goes. */
export const statusMesa = { aberta: 0, fechada: 2 } as const

/** An item on the server. What it says of its account stands in each of the account's items. */
export interface ItemEnviado {
  ID: number
  GUID: string
  /** Its place in its order. */
  Item: number
  /** The order that it belongs to. */
  IDPedido: number
  GUIDPedido: string | null
  /** The account that it is on, and the one where it was ordered. */
  Mesa: number
  MesaOriginal: number
  NomeMesa: string | null
  NomeMesaOriginal: string | null
  /** The counter sale that was set aside, and its customer. */
  GUIDBalcao: string | null
  NomeBalcao: string | null
  /** The server's order of the counter sales. */
  Row: number

  IDProduto: number
  Nome: string
  UnidadeNome: string
  IDSubgrupo: number
  CorSubgrupo: string
  Qtde: number
  QtdeCancelada: number
  Preco: number
  Obs: string
  /** Above 0: a part of an item that was put together from shares. */
  IDFracao: number
  /** Taken off the item's amount, so that the parts of one item add up to its price. */
  FracaoDiferenca: number
  jsonCombo: ComboVendido | '' | null
  /** 1: the product carries the service charge, of so much percent, and the account pays it. */
  Servico: number
  ValorServico: number
  ComServico: number
  /** Counts towards a card's minimum consumption. */
  Consumacao: Flag
  Pesavel: number
  /** 3: it was sent without a ticket for the place that makes it. */
  Impresso: number
  Atendente: number
  AtendenteNome: string
  IDPromoter: number | null
  /** The customer of the online menu who ordered it, and the note that came along. */
  IDZavimoQRCode: number | null
  NomeZavimo: string | null
  OBSPlavio: string | null
  /** Where the holder of the card sits. */
  naMesa: number | string | null
  DataHoraVenda: string
  /** The same as the server writes it for people. */
  dataHoraVendaFormatada: string

  /** Of the account: 1 in service at a terminal, 2 closed, 3 being paid, anything else open. */
  StatusMesa: number
  TerminalStatus: number | null
  DataFechamento: string
  Pessoas: number
  IDDesconto: number | null
  IDOperadorDesconto?: number | null | undefined
  ValorDesconto: number
  ValorServicoCobrado: number
  ValorServicoMenor: number
  IDOperadorServicoMenor: number | null
  MotivoServicoMenor: string | null
  MesasAgrupadas: string | null
}

/** Something that was already paid of an open account, as the payment itself was recorded. */
export interface PagamentoParcial extends Partial<DoCaixa> {
  GUID: string
  Mesa: number
  IDFormaPagamento: number
  Nome: string
  Valor: number
  Terminal: number | string
  /** 1: what it brought beyond the bill is a tip: so much of its `Valor`, where that was named. */
  Repique?: 1
  ValorMaior?: number
  IDOperadorCortesia?: number | null
  MotivoCortesia?: string | null
  IDTipoAplicacao?: number | null
  jsonResult?: string | null
  IDTransacaoTef?: number | string | null
  AplicacaoOK?: boolean | null
  jsonResultElginPay?: string | null
  result?: string | null
  TEFNSU?: string | null
  TEFAutorizacao?: string | null
  tefConfirmado?: Flag | null
}

export const state = {
  /** The items of the accounts that were asked for last. `jsonMesaMovimentacao()` gives those being served. */
  jsonMovimentacao: [] as ItemEnviado[],
  jsonParcial: [] as PagamentoParcial[],
  /** The first row names the tables grouped under the one being served, separated by `|`. */
  jsonMesasAgrupadas: [] as { MesasAgrupadas: string }[],
  /** The table or card chosen on the map, or the delivery order, with its GUID; −1 for none. */
  mapaMesaSelecionada: -1,
  GUIDmapaMesaSelecionada: '',
  /** Who let the bill be closed with less service than due, and why. */
  IDOperadorFechouSemServico: null as number | null,
  MotivoServicoMenor: null as string | null,
  /** Where the last transfer took items from, and to. */
  MesaOrigemSelecionada: '',
  MesaDestinoSelecionada: '',
  /** How many share the bill. */
  pessoasMesa: 1,
  /** Whether the account pays the service charge. */
  ComServicoMesa: true,
  /** The order being sent: who serves, by operator position, where a card's order goes, and whether it is printed. */
  indiceAtendenteMesa: -1,
  naMesa: '',
  printProdutosMesa: true,
  /** The names of the table being served and of the one that was typed, when the server led to another. */
  nomeMesaAtual: '',
  nomeMesaOriginal: '',
  /** The name that waits for an operator who may change it. */
  novoNomeMesa: '',
}
