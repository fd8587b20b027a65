// The menu as the server sends it: products, subgroups, promotions and combos.

/** Yes or no, as the server writes it. */
export type Flag = boolean | 0 | 1 | null

/** What a sales channel charges; a channel without a price takes the counter's. */
export interface ChannelPrices {
  PrecoBalcao: number
  PrecoEntrega?: number | null
  PrecoMesa?: number | null
  PrecoCartao?: number | null
}

/** Which shares of one item may be sold. */
interface Fractions {
  FracaoPermiteMeio: Flag
  FracaoPermiteTerco: Flag
  FracaoPermiteQuarto: Flag
}

/** A button's gradient, and its text: a colour, or red, green and blue between `;` or `,`. */
interface TouchColours {
  TouchCor1: string
  TouchCor2: string
  TouchCor3: string
}

export interface Produto extends ChannelPrices, Fractions, TouchColours {
  ID: number
  /** The code that operators type and scan. 999 is the service charge and 998 the minimum consumption. */
  IDExterno: number
  /** The position of the row as sent, from 1. */
  RowNumber: number
  Nome: string
  /** The name on production tickets; `Nome` when null. */
  NomeImpresso: string | null
  IDSubgrupo: number
  Subgrupo: string
  CorSubgrupo: string
  /** The price in the sale mode at work, set from the channel prices. */
  Preco: number
  /** May be sold at all. */
  ExibirCardapio: Flag
  /** Offered on cashier terminals. */
  ExibirVenda: Flag
  /** Offered on order pads. */
  ExibirComanda: Flag
  /** Offered at the door. */
  Portaria: Flag
  /** Out for the moment; changed in place when somebody pauses or resumes it. */
  Pausado: Flag
  /** Sold only while one of its promotions runs. */
  ApenasPromo: Flag
  Fracionado: Flag
  /** The shares allowed are those of the subgroup. */
  FracaoLerSubgrupo: Flag
  /** 1: sold by weight. */
  Pesavel: number
  /** Taken off what the scale reads, in kilograms. */
  Tara: number
  /** What a label of the scale carries: 0 the weight, anything else a count of units. */
  BalancaTipoProduto: number
  UnidadeVenda: string
  /** The most of one entry, above 0. */
  QtdeMaximaVenda: number
  /** 1: the service charge applies. */
  Servico: number
  /** Counts towards a card's minimum consumption. */
  Consumacao: Flag
  IDLocalImpressao: number
  LocalImpressao: string
  /** Production tickets: 0 together with others, 1 one an item, 2 one a unit. */
  ProducaoDesagrupada: number
  DestacaProdutoProducao: Flag
  ImprimeValorProducao: Flag
  /** Goes on the pickup ticket. */
  Boqueta: Flag
  BoquetaBalcao: Flag
  BoquetaMesa: Flag
  /** One ticket a unit, where the venue prints them. */
  Ticket1a1: Flag
  IDProdutoFiscal: number
  /** Selling it asks for a promoter. */
  Promoter: Flag
  ComissaoPromoter: number
  /** The commission is an amount, not a percentage. */
  ComissaoPromoterPorValor: Flag
  /** Pays the promoter of the table or card. */
  PromoterMesa: Flag
  /** Null: the promoter's own commission. */
  ComissaoPromoterMesa: number | null
  ComissaoPromoterMesaPorValor: Flag
}

export interface Subgrupo extends Fractions {
  ID: number
  Nome: string
  CorBotao: string
  CorFonte: string
  ExibirVenda: Flag
  /** Where its products begin in `jsonProdutos`; below 0 there are none. */
  indiceInicio: number
  /** The position after its last product. */
  indiceFim: number
  /** The ready-made notes of its products, between `;`. */
  Observacoes: string | null
}

export interface CodigoBarra {
  CodigoBarra: string
  /** The product's code. */
  IDExterno: number
}

export interface ProdutoLocalImpressao {
  IDProduto: number
  IDLocalImpressao: number
  LocalImpressao: string
}

export interface Promocao {
  ID: number
  PromoSegunda?: Flag
  PromoTerca?: Flag
  PromoQuarta?: Flag
  PromoQuinta?: Flag
  PromoSexta?: Flag
  PromoSabado?: Flag
  PromoDomingo?: Flag
  /** The daily window, as `22:00`. */
  PromoHoraInicio?: string | null
  PromoHoraFim?: string | null
  /** The first and the last day. */
  PromoDataInicio?: Date | null
  PromoDataFim?: Date | null
}

export interface ProdutoPromocao extends Partial<ChannelPrices> {
  IDPromocao: number
  IDProduto: number
  /** 0: however the product is sold; 1: on its own; 2: inside a combo. */
  Aplicacao: number
  /** The promotional value in the sale mode at work, set from the channel prices. */
  PromoPreco?: number | null
  /** `PromoPreco` is a percentage. */
  PromoPercentual?: Flag
  /** The promotion's own value and kind, where the row has none. */
  PromoPrecoPromocao?: number | null
  PromoPercentualPromocao?: Flag
  /** By how much the quantity sold is multiplied, and the promotion's own factor. */
  Fator?: number | null
  FatorPadrao?: number | null
}

export interface Combo {
  IDCombo: number
  /** The product that is sold as this combo. */
  IDProduto: number
  Nome: string
}

export interface ComboNivel {
  ID: number
  IDCombo: number
  Nome: string
  /** How many choices the level asks for and allows. */
  Minimo: number
  Maximo: number
}

/** What may be chosen in a level of a combo. */
export interface ComboOferta extends ChannelPrices, TouchColours {
  IDComboNivel: number
  IDProduto: number
  IDSubgrupo: number
  Nome: string
  Pausado: Flag
  /** How many are chosen from the start. */
  Inicial: number
  Minimo: number
  Maximo: number
  ApenasPromo: Flag
  /** Its price holds whatever the product costs by itself, and no promotion changes it. */
  valorEspecial?: boolean | number | null
}

export interface ComboNivelProduto extends ComboOferta {
  /** The row offers a whole subgroup: `IDProduto` is the subgroup's `ID`. */
  Agrupado: number
  NomeImpresso: string | null
  NomeCardapioDigital: string | null
  Ordem: number
  Fator: number
}

export type ComboNivelSubgrupo = ComboOferta
