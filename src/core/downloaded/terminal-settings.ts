import type { Flag } from './menu-records'

/** The record that the server keeps of a terminal. */
export interface ConfiguracoesTerminal {
  ID?: number
  /** The number of the cash register. */
  IDPDV?: number
  /** The venue's trade name on receipts. */
  NomeFantasia?: string
  /** 2 and 3 post orders, 4 exit, 5 order monitor, 6 remote pinpad, 7 drivers' exit; anything else: ordinary. */
  IDTipoOperacao?: number
  /** 2: the order pad's layout. */
  IDLeiaute?: number
  Leiaute?: string
  /** A cash register. */
  PDV?: Flag
  Balcao?: Flag
  Entrega?: Flag
  Mesa?: Flag
  Cartao?: Flag
  /** Columns of buttons on the sales screen; 0 or less: as many as fit. */
  Colunas?: number
  /** The text size of those buttons; 0 or less: 14. */
  Fonte?: number
  /** The fiscal documents that the terminal issues. */
  NFCE?: Flag
  SAT?: Flag
  ECF?: Flag
  BNF?: Flag
  NFE?: Flag
  /** 1: fiscal documents are for real. */
  Ambiente?: number
  serieNFCE?: string
  /** The card terminal that takes this terminal's payments, above 0. */
  IDPinPadPOS?: number | string | null
  /** Where the card program listens. */
  ServerTef?: string
  PortaTef?: number
  ElginTefTerminalUUID?: string | null
  /** What the server knows of this device; it is told when either is missing. */
  POSPlugin?: number | string | null
  WidgetIfood?: number | string | null
  /** The version of the venue's server. */
  VersaoConcentrador?: string
  /** The area code of telephones. */
  DDD?: string
  /** Whether a cash register asks who served: 1 yes, 2 no, anything else unless it is an order pad. */
  PedirAtendente?: number | null
  /** Milliseconds between typing and searching. */
  TempoPesquisaCardapio?: number | null
  /** Seconds without a touch after which an order terminal goes back to the login. */
  TempoInativoTerminalLancemento?: number | null
  /** The tickets of a sale are one print job. */
  Ticket1a1ImpressoUnico?: number | null
}
