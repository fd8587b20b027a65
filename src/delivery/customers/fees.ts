// The delivery fee of an address: its street's, its area's on the map, a courier's quote, or one that is typed. Where none
// can be found out somebody is asked for it: an unknown fee isn't 0.

import { guard } from '../../core/calls'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { readAll } from '../../core/shape'
import { valorEmDinheiro } from '../../core/typed'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import { chamaPesquisaTaxaFinal, ehAppdeliveryOrcamento } from '../orders/quotes'
import { enderecoAtual, state } from '../state'
import { enderecosDoCliente, SelecionaRuaClienteSelecionadoPorCep } from './addresses'
import { validaArea, validaDistancia } from './areas'
import { precificaPorArea, verificaParceiroSelecionadoGoogleAPI } from './geocoding'
import { AreaEntrega } from './records'
import { nomeDoEndereco } from './rows'

/** Where couriers quote the fee, the order that has just got its address asks for that. */
export function chamaPesquisaTaxa(): void {
  if (ehAppdeliveryOrcamento() && enderecoAtual()) guard(chamaPesquisaTaxaFinal)
}

/** Finds the missing fee of the order in hand. */
export const procuraTaxaDoPedido = (): void => procuraTaxa(state.indiceRuaClienteSelecionado)

/** A fee as it was typed. When it is none, the user is told. */
export function leTaxa(texto: string): number | undefined {
  const Taxa = valorEmDinheiro(texto)
  if (texto.trim() && !Number.isNaN(Taxa)) return Taxa
  Toast(texto.trim() ? 'Taxa de entrega inválida' : 'Taxa de entrega em branco')
  return undefined
}

/** What the venue does about an address that can't be priced (`TipoEnderecoBloqueio`); anything else refuses all. */
const bloqueio = { pergunta: 0, recusaForaDaArea: 1 } as const

/** The address that is being priced, by its position. */
let itAreaRaioSelecionado = -1
const endereco = () => enderecosDoCliente()[itAreaRaioSelecionado]!

const TemProblemaLatituteLongitude = (): boolean =>
  !Number(endereco().Latitude) || !Number(endereco().Longitude)

/** Asks whether the fee is to be typed, as far as the venue lets it be. */
function semTaxa(problema: string, recusa: string, perguntaAte: number = bloqueio.recusaForaDaArea): void {
  const mode = jsonConfiguracoes.TipoEnderecoBloqueio ?? bloqueio.pergunta
  if (mode >= 0 && mode <= perguntaAte) perguntaTaxa(problema)
  else chamaMsgDaz(recusa)
}

/** Chooses an address where these are found by their coordinates, once it has its fee or a courier can quote one. */
export function calculaTaxaPorArea(it: number): void {
  itAreaRaioSelecionado = it
  if (ehAppdeliveryOrcamento() && !TemProblemaLatituteLongitude()) {
    SelecionaRuaClienteSelecionadoPorCep(it, true)
    chamaPesquisaTaxa()
  } else procuraTaxa(it)
}

/** Finds the venue's own fee for an address that has none, and chooses it with that: by its area, or typed. */
export function procuraTaxa(it: number): void {
  itAreaRaioSelecionado = it
  if (!precificaPorArea()) perguntaTaxa('Endereço sem taxa de entrega')
  else if (TemProblemaLatituteLongitude())
    semTaxa(
      'Endereço com problemas de coordenadas',
      'Endereço com problemas de coordenadas, não permitido sua utilização!',
    )
  else carregaAreas()
}

function carregaAreas(): void {
  const { IDParceiro, TipoEnderecoOriginal: TipoEndereco } = jsonConfiguracoes
  const semAreas = (): true => {
    semTaxa('erro ao carregar áreas de atendimento', 'erro ao carregar áreas de atendimento!')
    return true
  }
  ChamaServicoAjax(
    'RetornaClientesAreas',
    'retornacarregaAreas',
    { IDParceiro, TipoEndereco },
    { context: semAreas, onSilence: semAreas, onRefusal: semAreas },
  )
}

const pricing: Record<number, typeof validaArea> = { 1: validaArea, 2: validaDistancia }

export function retornacarregaAreas(texto: string, { context: semAreas }: Call<() => void>): void {
  const JAreasEntrega = readAll(AreaEntrega, texto)
  const price = pricing[Number(jsonConfiguracoes.TipoEnderecoOriginal)]
  const { Latitude, Longitude } = endereco()
  const Taxa = price?.(JAreasEntrega, { lat: Number(Latitude), lng: Number(Longitude) })
  if (!price) Toast('Tipo de taxa de entrega inválido')
  else if (!JAreasEntrega.length) {
    Toast('erro ao carregar áreas de entrega', 3, 2)
    semAreas()
  } else if (Taxa === undefined)
    semTaxa(
      'Endereço fora da região de antedimento',
      'Endereço fora da região de antedimento!',
      bloqueio.pergunta,
    )
  else escolheComTaxa(Taxa)
}

function escolheComTaxa(Taxa: number): void {
  endereco().Taxa = Taxa
  SelecionaRuaClienteSelecionadoPorCep(itAreaRaioSelecionado, true)
}

/** An address that was taken down while the map was away gets its place there when it is saved again. */
const comoLocalizar = (): string =>
  verificaParceiroSelecionadoGoogleAPI() && TemProblemaLatituteLongitude()
    ? '\nPara localizá-lo no mapa: "Não", e depois "Editar" e "Salvar" no endereço.'
    : ''

const perguntaTaxa = (problema: string): void =>
  chamaMsgDaz(
    'respostaPerguntaProblemaCoordenadas',
    `${problema}, deseja definir manualmente a taxa de entrega?${comoLocalizar()}`,
    'Sim,Não',
    precificaPorArea() ? 'Google Coordenadas' : 'Taxa de entrega',
    { warns: nomeDoEndereco(endereco()) },
  )

keypadFor({ answer: 'funcaoRespostaPerguntaSeguirSemGoogle', icon: 'entrega_branco.png', maximum: 8 })

export function respostaPerguntaProblemaCoordenadas(resposta: string): void {
  if (resposta === 'Sim') chamaTecladoNumericoModal('funcaoRespostaPerguntaSeguirSemGoogle', 'Taxa Entrega')
}

export function funcaoRespostaPerguntaSeguirSemGoogle(texto: string): void {
  const Taxa = leTaxa(texto)
  if (Taxa !== undefined) escolheComTaxa(Taxa)
}
