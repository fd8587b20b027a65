// The guests who order from their own phones, as lists to choose from. Their names are what they typed themselves.

import transferir from 'lucide-static/icons/arrow-right-left.svg'
import excluir from 'lucide-static/icons/trash-2.svg'
import { rights } from '../../core/downloaded/rights'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { ChamaServicoAjax } from '../../core/server/link'
import { guid, number, optional, type Read, readAll, shape, text } from '../../core/shape'
import { ehCartao } from '../../core/state'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { cancelar, chamaListaModal } from '../../ui/dialogs/list-dialog'
import { type ListButton, listKind } from '../../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { perguntaTexto } from '../../ui/dialogs/prompt'
import { html, type Markup } from '../../ui/html'
import { Toast } from '../../ui/toast'
import { chamaWsLiberaZavimoBarras } from './release'
import { ClickChamaWsExcluirZavimoTodos, chamaExcluirZavimoSelecionado } from './removal'
import { ChamaTransferirZavimoFinal, ClickTransferirTodasZavimo, perguntaMesaDestinoZavimo } from './transfer'

export const ClienteZavimo = shape({
  ID: number,
  /** What the guest's QR code carries. */
  GUID: guid,
  Nome: text,
  /** The table or card that the guest orders on, and the table where the holder of a card sits. */
  Mesa: optional(number),
  NaMesa: optional(number),
  /** Null until somebody has released the guest. */
  DataLiberacao: optional(text),
  NomeAtendente: optional(text),
})
export type ClienteZavimo = Read<typeof ClienteZavimo>

/** Those of one table or card, those who wait to be released, and those who were. */
const services = {
  transfer: 'ZavimoRetornaMesas',
  waiting: 'ZavimoRetornaNaoAtivados',
  released: 'ZavimoRetornaAtivados',
} as const

interface Busca {
  tipoWSZavimo: keyof typeof services
  Condicao: string
  /** 0 for any. */
  Mesa: number
  NaMesa: number
}

/** What was asked for last, and what was found. */
let busca: Busca = { tipoWSZavimo: 'waiting', Condicao: '', Mesa: 0, NaMesa: 0 }
export let jsonZavimoSelecionado: ClienteZavimo[] = []

/** Whether what is ordered on a card is brought to a table. */
export const entregaNaMesa = (): boolean => ehCartao() && Boolean(jsonConfiguracoes.EntregaNaMesa)

/** Lists guests: those of a table or card, or else by a filter that is asked for first. */
export async function ChamaWSTransferirZavimo(
  tipoWSZavimo: Busca['tipoWSZavimo'],
  Mesa = 0,
  NaMesa = 0,
): Promise<void> {
  const places = entregaNaMesa() ? ['Mesa', 'Cartão'] : [ehCartao() ? 'Cartão' : 'Mesa']
  // A phone breaks the line between two of them.
  const fields = ['Nome', ...places, 'Telefone', 'Atendente'].join(',\u200b')
  const Condicao = tipoWSZavimo === 'transfer' ? '' : await perguntaTexto(`Filtrar por? (${fields})`)
  if (Condicao === null) return
  busca = { tipoWSZavimo, Condicao, Mesa, NaMesa }
  ChamaWSTransferirZavimoFinal()
}

function ChamaWSTransferirZavimoFinal(): void {
  const { tipoWSZavimo, ...Parametros } = busca
  jsonZavimoSelecionado = []
  ChamaServicoAjax(services[tipoWSZavimo], 'retornaChamaWSTransferirZavimo', Parametros)
}

/** Answers "Continuar…?" after a guest was released, moved or removed: the same list is read again. */
export function respondePerguntaContinuarZavimo(resposta: string): void {
  if (resposta === 'Sim') ChamaWSTransferirZavimoFinal()
}

export async function retornaChamaWSTransferirZavimo(texto: string): Promise<void> {
  jsonZavimoSelecionado = readAll(ClienteZavimo, texto)
  if (jsonZavimoSelecionado.length) chamaCarregaTelaZavimoSelecionar()
  else {
    Toast('Nenhum Pedido Online selecionado!')
    if (busca.tipoWSZavimo === 'transfer') ChamaTransferirZavimoFinal()
    else await ChamaWSTransferirZavimo(busca.tipoWSZavimo)
  }
}

/** Shows the guests that were found last. */
export function chamaCarregaTelaZavimoSelecionar(): void {
  const source = busca.Mesa > 0 ? ` #${busca.Mesa}` : ''
  chamaListaModal('selecionaZavimoTransferencia', `Clientes (${jsonZavimoSelecionado.length})${source}`)
}

function lugar({ Mesa, NaMesa }: ClienteZavimo): string[] {
  if (!ehCartao()) return [`Mesa: ${Mesa ?? 'Indefinida'}`]
  if (!entregaNaMesa()) return [`Cartão: ${Mesa ?? 'Indefinido'}`]
  return [`Cartão: ${Mesa ?? 'Não definido'}`, ...((NaMesa ?? null) === null ? [] : [`Na Mesa: ${NaMesa}`])]
}

/** Whom a question is about, and where he orders. */
export const retronaTextoCliente = (guest: ClienteZavimo): string =>
  [`Nome:${guest.Nome}`, ...lugar(guest)].join('\n')

function FormataListaZavimoTransferencia(guest: ClienteZavimo): Markup {
  const { Nome, DataLiberacao, NomeAtendente } = guest
  const release = DataLiberacao
    ? `Atendente: ${NomeAtendente?.trim() || 'NAO IDENTIFICADO'}`
    : '* Ainda não liberado para pedidos!'
  return html`<span title="${Nome}">${Nome}</span>${[...lugar(guest), release].map((line) => html`<small>${line}</small>`)}`
}

const retornaFooterZavimo = (): ListButton[] => [
  cancelar,
  busca.tipoWSZavimo === 'transfer'
    ? { text: 'Todos', icon: transferir, look: 'primary', run: ClickTransferirTodasZavimo }
    : { text: 'Excluir Todos', icon: excluir, run: ClickChamaWsExcluirZavimoTodos },
]

listKind('selecionaZavimoTransferencia', {
  rows: () => jsonZavimoSelecionado,
  row: FormataListaZavimoTransferencia,
  buttons: retornaFooterZavimo,
})

let chosen: ClienteZavimo

export function selecionaZavimoTransferencia(it: number): void {
  chosen = jsonZavimoSelecionado[it]!
  if (busca.tipoWSZavimo === 'transfer') perguntaMesaDestinoZavimo(chosen)
  else if (busca.tipoWSZavimo === 'released') chamaExcluirZavimoSelecionado(chosen)
  else
    chamaMsgDaz(
      'respondePerguntaLiberarExcluirSelecionaZavimoCartao',
      'O que deseja fazer?',
      'Liberar,Excluir,Voltar',
      'Pedido Online',
      { about: retronaTextoCliente(chosen) },
    )
}

export function respondePerguntaLiberarExcluirSelecionaZavimoCartao(resposta: string): void {
  if (resposta === 'Excluir') ChamaExcluirZavimoLiberado()
  else if (resposta === 'Liberar') chamaWsLiberaZavimoBarras(chosen.GUID)
  else chamaCarregaTelaZavimoSelecionar()
}

/** Whoever may release guests needs another right to remove one. */
export function ChamaExcluirZavimoLiberado(itUsuario = indiceUsuarioLogado): void {
  if (authorised(rights.deleteOnlineGuest, 'ChamaExcluirZavimoLiberado', itUsuario))
    chamaExcluirZavimoSelecionado(chosen)
}
