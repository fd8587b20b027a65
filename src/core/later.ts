// Steps that a flow already calls and whose screens are still to come. Each says what the user asked for, so that
// a touch is never silent. When the function exists, its entry goes and its callers call it directly.
import { Toast } from '../ui/toast'
import { callByName, isName } from './calls'

export const later = {
  continuaMenufechaValorPOS: 'Cancelar o pagamento no cartão',
  cartaoPortariaOK: 'Conferência do cartão',
  DefinePromoter: 'Escolha do promoter',
  chamaFormProdutosCombo: 'Montagem do combo',
  chamaTelafrmOBSQtdeComanda: 'Observação e quantidade',
  chamaTelaFracao: 'Venda fracionada',
  pegarPesoBalanca: 'Pesagem',
  vendeItemBalancaFinal: 'Pesagem',
  ChamaFuncaoContaMais: 'Resumo da conta',
  validaCartaoPortaria: 'Limite do cartão',
  retornaSituacaoCartaoPortaria: 'Conferência do cartão na portaria',
  verificaErroVendaRapida: 'Venda rápida',
  selecionaClienteComandaClube: 'Busca do sócio',
  respostaPerguntaCadastrarSocio: 'Cadastro do sócio',
  carregaMapaEntregas: 'Mapa de entregas',
  chamatelaEditarMesaEntregaFinal: 'Edição dos itens enviados',
  chamaFecharContaMesaFinal: 'Fechamento da conta',
  ClickchamaFecharContaMesa: 'Fechamento da conta',
  iniciaChamaFecharContaMesa: 'Fechamento da conta',
  recebeMesaSemFinalizarPedido: 'Recebimento',
  validaClienteComandaClube: 'Senha do sócio',
  perguntaTipoImpressaoFechamento: 'Impressão de fechamento',
  frmMonitor: 'Monitor de pedidos',
  loaffrmPinPadPOS: 'Pinpad remoto',
  frmJson: 'Inspetor de registros',
  erroPagamentoPinPadPOS: 'Retorno do pinpad',
  listarBalancasBluetooth: 'Balança Bluetooth',
  CancenlamentoGeralFinal: 'Cancelamento com motivo',
  validaConsumacaoCartao: 'Consumação mínima do cartão',
  ChamaPesquisaCliente: 'Conta assinada',
  SelecionaSaldoAssinadas: 'Saldo da conta assinada',
  chamaClienteNfceEmail: 'Cadastro do consumidor',
  chamaWsreceberEntrega: 'Recebimento da entrega',
  imprimeComprovateRepiqueLocal: 'Comprovante do repique',
  imprimeCupomBalcaoNFCM: 'Comprovante MEI',
  imprimeComprovanteFreePass: 'Free pass',
  chamaselecionarCartaoSaida: 'Conferência de saída',
  iniciaVendaPedidoDelivery: 'Entrega',
  chamaAgruparMesas: 'Agrupamento de mesas',
  consultaNumeroMesaInformandoNome: 'Busca pelo nome da mesa',
  abreFechaTelaFinalizaEntrega: 'Finalização da entrega',
  perguntaLiberarCartaoPortaria: 'Liberação do cartão',
} as const satisfies Record<string, string>

export function callLater(name: keyof typeof later, ...args: unknown[]): void {
  if (isName(name)) (callByName as (name: string, ...args: unknown[]) => void)(name, ...args)
  else Toast(`${later[name]}: ainda não disponível neste terminal`)
}
