import type { Flag } from './menu-records'

/** How the venue works. A feature whose field is missing is off; `null` is as good as missing. */
export interface Configuracoes {
  ID?: number
  Nome?: string
  DataAtualizacao?: string

  // The venue
  /** The venue's id; 0 until its server has answered. */
  IDParceiro: number
  Latitude?: string
  Longitude?: string
  UF?: string
  Cidade?: string
  CNPJ?: string
  /** 2: the menu is asked for one list after another; anything else: all at once. */
  TipoDownloadCardapio?: number | null

  // Sales
  /** Cards are delivered to a table. */
  EntregaNaMesa?: Flag
  PromoterProduto?: Flag
  PromoterMesaCartao?: Flag
  PedirPromoterAoAbrirMesaCartao?: Flag
  /** Shares of one item are charged at the highest price among them. */
  FracaoMaior?: Flag
  PedirNomeRecebimentoBalcao?: Flag
  /** Not 0: a cash register in the order pad's layout opens a table on its bill. */
  PDVVerticalTipoEntradaMesa?: number | string | null
  /** Where a scale's label holds the product's code and the value, from 1, and how long they are. */
  EtiquetaInicioCodigo?: number
  EtiquetaCodigoComprimento?: number
  EtiquetaInicioPesoPreco?: number
  EtiquetaPesoPrecoComprimento?: number
  /** 1: the label's value is a price in cents; anything else: grams, or a count of units. */
  EtiquetaLeitura?: number

  // Service charge and discounts
  /** The service charge, in percent. */
  Servico?: number
  CalcularDescontoSubTotal?: Flag
  DescontoSubTotal?: Flag
  DescontoAdicionalPorValor?: Flag
  PedirMotivoSemSevico?: Flag
  /** More paid than due, not in cash: 0 asks, 1 is a tip, 3 is refused. */
  valorMaiorPagamento?: number | null
  /** More paid than due, in cash: 0 asks, 1 is a tip. */
  valorMaiorPagamentoDinheiro?: number | null

  // Cancellations
  PedirAcessoCancelamentoF8?: Flag
  PedirAcessoCancelamentoItemNaoEnviado?: Flag
  perguntarMotivoCancelamentoItem?: Flag
  /** 0 never; 2, 4, 6, 7 and 8 ask; anything else always. */
  ImprimirCancelamentoProdutosProducao?: number

  // Printing
  ImprimirExpandido?: Flag
  ImprimirCupomAleatorio?: Flag
  NaoImprimirQtde1Combo?: Flag
  UsarLocalImpressaoAdicional?: Flag
  Ticket1a1?: Flag
  TextoTicket1a1?: string | null
  TextoFreePass?: string | null
  ImprimirFreePassBalcao?: Flag
  ImprimirFreePassCartao?: Flag
  ViasDocumentoFiscal?: number
  ViasVendaAssinadas?: number
  ViasCreditoAssinadas?: number
  /** 1 prints, 2 asks. */
  ImprimirCupomBalcaoBNF?: number
  ImprimirCupomMesaBNF?: number
  ImprimirCupomCartaoBNF?: number
  PrintAdicionaisContaEntrega?: Flag
  ValorMaiorNoCupom?: Flag

  // Fiscal documents and consumers
  /** The consumer's copy: 0 printed, 1 by e-mail, 2 asked for, 3 none. */
  TipoDanfeNFCe?: number
  PedirCPF?: Flag
  /** 0: only the document; 1 to 3: how much of the consumer's record is required. */
  PedirCPFAvancado?: number
  preencherNomeClienteInfoComplementar?: number

  // Cash register
  /** The closing doesn't show what is expected. */
  FechamentoCaixaEscuro?: Flag
  SaldoFechamentoCaixa?: Flag
  /** Above 0: the terminals share one cash register. */
  TemCaixaUnificado?: number

  // Card and Pix payments
  /** Above 0: Pix is offered; 1: through the wallet, anything else: through the bank. */
  IDTipoAplicacao?: number | null
  ConexaoItauAccessKey?: string | null
  ConexaoItauSecretKey?: string | null
  MercadoPago?: Flag
  PedirDadosCartao?: number | null
  CieloLioPayclientId?: string | null
  CieloLioPayaccessToken?: string | null
  provedorSitef?: string | null
  empresaSitef?: string | null
  enderecoSitef?: string | null
  cnpjAutomacao?: string | null
  comExterna?: string | null
  UsuarioCancelamentoTef?: string | null
  SenhaCancelamentoTEF?: string | null
  TefProducao?: number | null
  comLogTef?: Flag

  // Tables, cards, the door and clubs
  Portaria?: Flag
  GerarCartoes?: Flag
  ReaproveitarCartaoRecebido?: Flag
  PrePago?: number | null
  /** Which document the door asks for first. */
  PortariaValidacaoDocumento?: number | null
  PortariaIngressoObrigatorio?: Flag
  CapacidadeLotacao?: number
  ValorConsumacaoHomem?: number
  ValorConsumacaoMulher?: number
  LimiteConsumacao?: number
  ComandaClube?: Flag
  Zavimo?: Flag

  // Delivery
  /** 0: the venue's own streets; 1: delivery areas; 2: by distance. */
  TipoEndereco?: number
  /** What the server sent, for when the operator goes back to it. */
  TipoEnderecoOriginal?: number
  /** What an address outside the areas or without a position does: 0 asks, anything else refuses. */
  TipoEnderecoBloqueio?: number
  GooglePlaceApiKey?: string | null
  VersaoGoogleApi?: string | null
  /** Where the outside services of `mapServices` answer for this venue. */
  UrlGeocodificacao?: string
  UrlCEP?: string
  UrlScriptMapa?: string
  UrlMapa?: string
  UrlRotas?: string
  usarFerramentaGratisRotas?: Flag
  AvisarEntregadorWhatsApp?: number | null
  TextoEntregadorWhatsApp?: string | null
  ChamarEntregadorAppSaidaQRCode?: Flag
  DeliveryApp?: number | null
  DeliveryAppOrcamento?: Flag
  PDVAppDelivery?: number | null
  TipoGestaoDeliveryApp?: number | null
  GestaoEntregasApp?: Flag
  MottuDeliveryApp?: Flag
  PicknGoDeliveryApp?: Flag
  BoxDeliveryApp?: Flag
  RydEntregasDeliveryApp?: Flag
  MooveryDeliveryApp?: Flag
  MachineDeliveryApp?: Flag
  SobDemandaIfoodDeliveryApp?: Flag
  RYDCotacaoPendente?: Flag
  ifoodWidgetDesativado?: Flag
  iFoodWidgetID?: string | null

  // Order monitor: the size of an order's box
  ComprimentoMonitor?: number
  AlturaMonitor?: number
}
