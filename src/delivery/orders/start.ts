// The start of a delivery order: a new one on the address that was chosen.
import { dateText } from '../../core/dates'
import { jsonOperadores } from '../../core/downloaded/records'
import { jsonConfiguracoes, jsonConfiguracoesTerminal } from '../../core/downloaded/settings'
import type { Ending } from '../../core/link'
import { configTerminal, ehEntrega } from '../../core/state'
import { store, stored } from '../../core/storage'
import { createUUID } from '../../core/text'
import { cancelaOperacaoAtual } from '../../sales/cancel'
import { montaTelaVenda } from '../../sales/screen/order-pad'
import { indiceUsuarioLogado } from '../../terminal/operators'
import type { Cliente, EnderecoCliente } from '../customers/records'
import { clienteAtual, enderecoAtual, guardaEntrega, pedidoAtual, state } from '../state'
import { ehAppdelivery, ehAppGestaoEntregas } from './quotes'
import { origens, type PedidoEntrega } from './records'

/** What an order says of its customer, and of the phone that it came by. */
export function camposDoCliente({ ID, Nome, DDD, Telefone, IDClienteTelefone, JsonTelefones }: Cliente) {
  const GUIDClienteTelefone = JsonTelefones.find((telefone) => telefone.ID === IDClienteTelefone)?.GUID ?? ''
  return { IDCliente: ID, NomeCliente: Nome, DDD, Telefone, IDClienteTelefone, GUIDClienteTelefone }
}

/** What an order says of its address. Without one it is picked up, and costs no fee. */
export const camposDoEndereco = (endereco?: EnderecoCliente) => ({
  IDClienteRua: endereco?.ID ?? -1,
  GUIDClienteRua: endereco?.GUID ?? '',
  TipoRua: endereco?.Tipo ?? '',
  NomeRua: endereco?.Nome ?? '',
  EnderecoNumero: endereco?.Numero ?? '',
  EnderecoComplemento: endereco?.Complemento ?? '',
  Bairro: endereco?.Bairro ?? null,
  Cidade: endereco?.Cidade ?? '',
  UF: endereco?.UF ?? '',
  IBGE: endereco?.IBGE ?? '',
  CEP: endereco?.CEP ?? '',
  Latitude: endereco?.Latitude ?? 0,
  Longitude: endereco?.Longitude ?? 0,
  Taxa: endereco?.Taxa ?? 0,
  IDOrcamentoAppDelivery: '',
})

const usualMinutes = 40

function novoPedido(cliente: Cliente): PedidoEntrega {
  const GUID = createUUID()
  const { PDVAppDelivery, GestaoEntregasApp, TipoDanfeNFCe = 0 } = jsonConfiguracoes
  return {
    ...{ ID: 0, GUID, IDPedido: 0, GUIDPedido: GUID },
    ...{ Data: dateText(new Date()), dataRegistro: '', Upload: 0, Impresso: 0 },
    Operador: jsonOperadores[indiceUsuarioLogado]?.ID ?? 0,
    IDCaixa: jsonConfiguracoesTerminal.IDPDV ?? 0,
    Terminal: configTerminal(),
    ...camposDoCliente(cliente),
    ...camposDoEndereco(enderecoAtual()),
    ...{ CPF: '', TipoDanfeNFCe, OBSPedido: '', IDDesconto: null, ValorDesconto: 0 },
    ...{ TempoEntrega: Number(stored('TempoEntrega')) || usualMinutes, TempoTotal: 0 },
    ...{ Entregador: null, EntregadorNome: '', DataSaida: null, Retornou: 0, IDNSUFiscal: null },
    IDOnline: origens.telefone,
    DeliveryApp: ehAppdelivery() ? Math.trunc(Number(PDVAppDelivery)) || 0 : -1,
    JaChamouDeliveryApp: false,
    IDAppGestaoEntregas: null,
    ExportarAppGestaoEntregas: ehAppGestaoEntregas() && GestaoEntregasApp ? 0 : -1,
    ...{ Versao: 0, GuidImpressao: '', Registros: 0 },
  }
}

/** Starts a new order for the chosen customer. */
export function iniciaPedidoEntrega(): void {
  const pedido = novoPedido(clienteAtual()!)
  state.jsonEntregaSelecionada = [pedido]
  state.jsonEntregasCaixa = []
  store('IDPedidoAtual', 0)
  store('GUIDPedidoAtual', pedido.GUID)
  guardaEntrega()
  montaTelaVenda()
}

/** A customer whose order could not be started or loaded is let go: nothing could be sold to him. */
export function desisteDaEntrega(): void {
  if (ehEntrega() && !pedidoAtual()) cancelaOperacaoAtual()
}

/** Watches a step on the way to an order. */
export async function ouDesiste(step: Promise<Ending>): Promise<void> {
  if ((await step) !== 'answered') desisteDaEntrega()
}
