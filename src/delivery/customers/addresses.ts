// Where the order goes: to one of the customer's addresses, to a new one, or over the counter.
import web from 'lucide-static/icons/globe.svg'
import pin from 'lucide-static/icons/map-pin.svg'
import counter from 'lucide-static/icons/shopping-bag.svg'
import { glyph } from '../../ui/builders'
import { chamaListaModal, fecharTELAListaModal, novo } from '../../ui/dialogs/list-dialog'
import { type ListButton, listKind } from '../../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { action } from '../../ui/html'
import { mudaEnderecoDoPedido } from '../orders/edits'
import { ehAppdeliveryOrcamento } from '../orders/quotes'
import { iniciaPedidoEntrega } from '../orders/start'
import { clienteAtual, guardaEntrega, pedidoAtual, state } from '../state'
import { calculaTaxaPorArea, chamaPesquisaTaxa, procuraTaxa } from './fees'
import { GoogleContigencia, verificaParceiroSelecionadoGoogleAPI } from './geocoding'
import { clickMudaGoogleContigencia } from './geocoding-search'
import type { EnderecoCliente } from './records'
import { FormataListaClientesSelecionadosRuas, marcaEditarEndereco, nomeDaRua, nomeDoEndereco } from './rows'
import { chamaTelaPesquisaRuas, fecharTelaPesquisaRuas } from './street-search'

export const enderecosDoCliente = (): EnderecoCliente[] => clienteAtual()?.JsonEnderecos ?? []

const balcao: ListButton = {
  text: 'Balcão',
  icon: counter,
  key: 'NumpadSubtract',
  run: () => selecionaRetiradaBalcao(),
}
const ativaGoogle: ListButton = { text: 'Atv. Google', icon: web, run: () => clickMudaGoogleContigencia() }

listKind('SelecionaRuaClienteSelecionado', {
  rows: enderecosDoCliente,
  text: (endereco) => `${nomeDaRua(endereco)} ${endereco.Numero} ${endereco.Bairro}`,
  row: FormataListaClientesSelecionadosRuas,
  mark: () => glyph(pin),
  aside: (endereco, index) => marcaEditarEndereco(endereco, action('editaRuaClienteSelecionado', index)),
  icon: 'local_branco.png',
  buttons: () => [
    balcao,
    ...(GoogleContigencia() ? [ativaGoogle] : []),
    { ...novo, run: () => chamaTelaPesquisaRuas() },
  ],
  onLoad: (rows) => !rows.length && chamaTelaPesquisaRuas(),
  // A question about the address may end in "Não": the list is still there then.
  staysOpen: () => true,
  mayClose() {
    const staysAsItIs = Boolean(pedidoAtual())
    if (!staysAsItIs) selecionaRetiradaBalcao()
    return staysAsItIs
  },
})

export function chamaListaSelecinaRuaCliente(): void {
  chamaListaModal('SelecionaRuaClienteSelecionado', 'Endereços')
}

export function selecionaRetiradaBalcao(): void {
  fecharTelaPesquisaRuas()
  SelecionaRuaClienteSelecionado(-1)
}

/** Chooses an address by its position; −1 is the counter. */
export function SelecionaRuaClienteSelecionado(it: number): void {
  if (it >= 0 && verificaParceiroSelecionadoGoogleAPI()) calculaTaxaPorArea(it)
  else SelecionaRuaClienteSelecionadoPorCep(it)
}

/** The address that is being chosen, until the questions about it are answered. */
let indiceRuaClienteSelecionando = -1

/** Chooses an address with the fee that it carries. One whose fee was just worked out needs no further look. */
export function SelecionaRuaClienteSelecionadoPorCep(it: number, taxaDefinida = false): void {
  indiceRuaClienteSelecionando = it
  const endereco = enderecosDoCliente()[it]
  const question = !taxaDefinida && !pedidoAtual() && endereco && naoAtendido(endereco)
  if (question)
    chamaMsgDaz('respostaPerguntaSeguirClienteRuaDeletada', question, 'Sim,Não', 'KivPDV', {
      warns: nomeDoEndereco(endereco),
    })
  else if (taxaDefinida) SelecionaClienteRua()
  else segueComEndereco()
}

/** An address that the register has no fee for gets one first, unless a courier quotes it. */
function segueComEndereco(): void {
  const endereco = enderecosDoCliente()[indiceRuaClienteSelecionando]
  if (endereco && endereco.Taxa === undefined && !ehAppdeliveryOrcamento())
    procuraTaxa(indiceRuaClienteSelecionando)
  else {
    SelecionaClienteRua()
    chamaPesquisaTaxa()
  }
}

function naoAtendido(endereco: EnderecoCliente): string | undefined {
  if (endereco.CidadeDeletado) return 'A Cidade do endereço selecionado não é atendida, seguir mesmo assim?'
  if (endereco.BairroDeletado) return 'O Bairro do endereço selecionado não é atendido, seguir mesmo assim?'
  return endereco.RuaDeletado ? 'Este endereço não é atendido, seguir mesmo assim?' : undefined
}

export function respostaPerguntaSeguirClienteRuaDeletada(resposta: string): void {
  if (resposta !== 'Não') segueComEndereco()
}

/** The address is settled: a new order starts on it, and the one in hand goes there. */
function SelecionaClienteRua(): void {
  fecharTELAListaModal()
  state.indiceRuaClienteSelecionado = indiceRuaClienteSelecionando
  guardaEntrega()
  if (pedidoAtual()) mudaEnderecoDoPedido()
  else iniciaPedidoEntrega()
}
