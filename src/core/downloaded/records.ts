// Everything that the terminal works from and that the venue's server sends at the start. The download puts a new
// list in place of each of these; everybody else only reads them.
import type {
  CodigoBarra,
  Combo,
  ComboNivel,
  ComboNivelProduto,
  ComboNivelSubgrupo,
  Flag,
  Produto,
  ProdutoLocalImpressao,
  ProdutoPromocao,
  Promocao,
  Subgrupo,
} from './menu-records'

export type * from './menu-records'

export interface Operador {
  ID: number
  Nome: string
  Codigo: number
  /** The hash that `passwords.ts` makes: what is typed can be checked, and the password isn't on the device. */
  Senha: string
  /** The role, by which rights are given. */
  Cargo: number
  /** May be chosen as a promoter. */
  Promoter: Flag
  ComissaoPromoter: number
  /** The commission is an amount, not a percentage. */
  ComissaoPromoterPorValor: Flag
}

/** What a role may do; the first row of a role and a right decides. */
export interface Acesso {
  Cargo: number
  /** The number of the right. */
  ID: number
  Visualizar: Flag
  Incluir: Flag
  Gravar: Flag
  Excluir: Flag
}

export interface FormaDePagamento {
  ID: number
  /** The code typed on the payment screen. */
  IDExterno: number
  Nome: string
  /** The `ID` of its kind: 1 cash, 90 courtesy, 100 house account; 3, 4, 10 and 11 are cards. */
  Tipo: number
  Visivel: Flag
  CorBotao: string
  CorFonte: string
  /** The integration that takes the payment; null when there is none. */
  IDTipoAplicacao: number | null
  /** 0: the card program on a PC; anything else: a card terminal. */
  TipoTEF: number
  NomeTef?: string | null
  NomeBandeiraTef?: string | null
  RedeVBI?: string | null
  /** 51 is Pix and 60 a post-dated card. */
  IDBandeiraTef?: number | null
  ElginPay?: string | number | null
  NomeBandeiraCieloLioPay?: string | null
  TefElgin?: string | number | null
  /** Which copies of the receipt the card terminal prints. */
  TipoImpressaoElginSmartPay?: number | null
  TipoImpressaoFiserv?: number | null
  TipoImpressaoPOSRede?: number | null
  /** The payment forms recorded instead when the wallet was paid by Pix or from its balance. */
  MPPix?: number | null
  MPDebito?: number | null
  IDFiscal?: string | number | null
  /** At a closing: it isn't counted by hand; it is never paid without its integration; `false` dims its row. */
  NaoConciliavel?: Flag
  POSIntegrado?: Flag | null
  ExibirVenda?: Flag
}

export interface FormaDePagamentoTipo {
  ID: number
  Nome: string
  Visivel: Flag
}

/** A card brand, as terminals report it, and the payment form that takes its payments. */
export interface FormaDePagamentoBIN {
  IDBIN: string
  IDFormaDePagamento: number
}

export interface Desconto {
  /** −2 and −1 are the amount and the percentage that an operator types. */
  ID: number
  Nome: string
  Valor: number
  /** `Valor` is an amount, not a percentage. */
  PorValor?: Flag
  /** A percentage of the subtotal alone, without what was added to it. */
  CalcularDescontoSubTotal?: Flag
  DataAtualizacao?: Date | null
  IDParceiro?: number
}

export interface DescontoSubgrupo {
  IDDesconto: number
  IDSubGrupo: number
  NomeSubgrupo: string
}

export interface MotivoCancelamento {
  ID: number
  Nome: string
}

export interface ImpressoraCaixa {
  ID: number
  Nome: string
  /** 1: prints receipts. */
  Caixa: number
  /** 1: prints pickup tickets. */
  Boqueta: number
  /** 1: prints the drivers' coupons. */
  Entrega: number
  /** Lines fed before the cut. */
  LinhasAntesCorte: number
}

export interface Balanca {
  ID: number
  Nome: string
  IP: string
  Porta: string | number
  /** 1: attached to this device; 2: over Bluetooth; anything else: read by the server. */
  Tipo: number
  Modelo?: string | number | null
  Protocolo?: string | number | null
  BitsSegundo?: string | number | null
  BitsDados?: string | number | null
  Pariedade?: string | number | null
  BitsParada?: string | number | null
  chrComeco?: string | number | null
  chrTamanho?: string | number | null
  chrDecimal?: string | number | null
}

export interface SetorImpressao {
  ID: number
  Nome: string
  /** Above 0: the sector that this terminal serves. */
  Selecionado: number
}

interface LocalMonitor {
  ID: number
  Nome: string
}

export let jsonProdutos: Produto[] = []
export let jsonSubgrupos: Subgrupo[] = []
export let jsonProdutosCodigosBarra: CodigoBarra[] = []
export let jsonProdutosLocalImpressao: ProdutoLocalImpressao[] = []
export let jsonPromocoes: Promocao[] = []
export let jsonProdutosPromocoes: ProdutoPromocao[] = []
export let jsonCombos: Combo[] = []
export let jsonCombosNiveis: ComboNivel[] = []
export let jsonCombosNiveisProdutos: ComboNivelProduto[] = []
export let jsonCombosNiveisSubgrupos: ComboNivelSubgrupo[] = []
export let jsonOperadores: Operador[] = []
export let JsonAcessosUsuario: Acesso[] = []
export let jsonFormasDePagamento: FormaDePagamento[] = []
export let jsonFormasDePagamentoTipo: FormaDePagamentoTipo[] = []
export let jsonFormasDePagamentoBIN: FormaDePagamentoBIN[] = []
export let jsonDescontos: Desconto[] = []
export let jsonDescontosSubgrupos: DescontoSubgrupo[] = []
export let jsonMotivosCancelamento: MotivoCancelamento[] = []
export let jsonImpressorasCaixa: ImpressoraCaixa[] = []
export let jsonBalancas: Balanca[] = []
export let jsonSetoresImpressao: SetorImpressao[] = []
export let jsonLocaisMonitor: LocalMonitor[] = []
/** The venue's merchant ids at the delivery platform. */
export let jsonMerchansIfood: string[] = []

/** Puts a new list in place: `replace.jsonProdutos(rows)`. */
export const replace = {
  jsonProdutos(rows: Produto[]): void {
    jsonProdutos = rows
  },
  jsonSubgrupos(rows: Subgrupo[]): void {
    jsonSubgrupos = rows
  },
  jsonProdutosCodigosBarra(rows: CodigoBarra[]): void {
    jsonProdutosCodigosBarra = rows
  },
  jsonProdutosLocalImpressao(rows: ProdutoLocalImpressao[]): void {
    jsonProdutosLocalImpressao = rows
  },
  jsonPromocoes(rows: Promocao[]): void {
    jsonPromocoes = rows
  },
  jsonProdutosPromocoes(rows: ProdutoPromocao[]): void {
    jsonProdutosPromocoes = rows
  },
  jsonCombos(rows: Combo[]): void {
    jsonCombos = rows
  },
  jsonCombosNiveis(rows: ComboNivel[]): void {
    jsonCombosNiveis = rows
  },
  jsonCombosNiveisProdutos(rows: ComboNivelProduto[]): void {
    jsonCombosNiveisProdutos = rows
  },
  jsonCombosNiveisSubgrupos(rows: ComboNivelSubgrupo[]): void {
    jsonCombosNiveisSubgrupos = rows
  },
  jsonOperadores(rows: Operador[]): void {
    jsonOperadores = rows
  },
  JsonAcessosUsuario(rows: Acesso[]): void {
    JsonAcessosUsuario = rows
  },
  jsonFormasDePagamento(rows: FormaDePagamento[]): void {
    jsonFormasDePagamento = rows
  },
  jsonFormasDePagamentoTipo(rows: FormaDePagamentoTipo[]): void {
    jsonFormasDePagamentoTipo = rows
  },
  jsonFormasDePagamentoBIN(rows: FormaDePagamentoBIN[]): void {
    jsonFormasDePagamentoBIN = rows
  },
  jsonDescontos(rows: Desconto[]): void {
    jsonDescontos = rows
  },
  jsonDescontosSubgrupos(rows: DescontoSubgrupo[]): void {
    jsonDescontosSubgrupos = rows
  },
  jsonMotivosCancelamento(rows: MotivoCancelamento[]): void {
    jsonMotivosCancelamento = rows
  },
  jsonImpressorasCaixa(rows: ImpressoraCaixa[]): void {
    jsonImpressorasCaixa = rows
  },
  jsonBalancas(rows: Balanca[]): void {
    jsonBalancas = rows
  },
  jsonSetoresImpressao(rows: SetorImpressao[]): void {
    jsonSetoresImpressao = rows
  },
  jsonLocaisMonitor(rows: LocalMonitor[]): void {
    jsonLocaisMonitor = rows
  },
  jsonMerchansIfood(ids: string[]): void {
    jsonMerchansIfood = ids
  },
}
