// Steps that a flow already calls and whose screens are still to come. Each says what the user asked for, so that
// a touch is never silent. When the function exists, its entry goes and its callers call it directly.
import { Toast } from '../ui/toast'
import { callByName, isName } from './calls'

export const later = {
  // Delivery orders and drivers
  verificaAcessoRelatorio1: 'Mapa de entregadores',
  OpcaoEdicaoDelivery: 'Edição do pedido',
  respondePerguntTipoApp: 'App entregador',
  carregaMapaEntregas: 'Mapa de entregas',
  abreFechaTelaFinalizaEntrega: 'Finalização da entrega',
  chamaTelaFinalizaEntrega: 'Finalização da entrega',
  carregaFinalizaEntregaPagamentosSelecionados: 'Finalização da entrega',
  chamaWsreceberEntrega: 'Recebimento da entrega',

  // House accounts and club members
  exibeMensagemClienteComandaClube: 'Dados do sócio',
  selecionaClienteComandaClube: 'Busca do sócio',
  respostaPerguntaCadastrarSocio: 'Cadastro do sócio',
  validaClienteComandaClube: 'Senha do sócio',
  selecionaClienteComandaCadastro: 'Abertura pela matrícula',
  BuscaClienteAssinada: 'Conta assinada',
  ChamaPesquisaCliente: 'Conta assinada',
  chamaLiberarClienteAssinadaPagamentoGeral: 'Bloqueio da conta assinada',
  SelecionaSaldoAssinadas: 'Saldo da conta assinada',
} as const satisfies Record<string, string>

export function callLater(name: keyof typeof later, ...args: unknown[]): void {
  if (isName(name)) (callByName as (name: string, ...args: unknown[]) => void)(name, ...args)
  else Toast(`${later[name]}: ainda não disponível neste terminal`)
}
