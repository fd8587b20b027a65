// Banning guests from ordering by phone: one of them, or all of a list.

import { rights } from '../../core/downloaded/rights'
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { ehNumerico } from '../../core/text'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { fecharTELAListaModal } from '../../ui/dialogs/list-dialog'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import {
  ChamaWSTransferirZavimo,
  type ClienteZavimo,
  chamaCarregaTelaZavimoSelecionar,
  jsonZavimoSelecionado,
  retronaTextoCliente,
} from './list'

export async function ChamaExcluirZavimo(itUsuario = indiceUsuarioLogado): Promise<void> {
  if (authorised(rights.deleteOnlineGuest, 'ChamaExcluirZavimo', itUsuario))
    await ChamaWSTransferirZavimo('released')
}

/** Whom the question on the screen is about. */
let asked = ''

export function chamaExcluirZavimoSelecionado(guest: ClienteZavimo): void {
  asked = guest.GUID
  chamaMsgDaz('respondePerguntaExcluirSelecionaZavimoCartao', 'Excluir?', 'Sim,Não', 'Pedido Online', {
    takes: retronaTextoCliente(guest),
  })
}

export function respondePerguntaExcluirSelecionaZavimoCartao(resposta: string): void {
  if (resposta === 'Sim') chamaWsExcluirZavimo(asked)
  else chamaCarregaTelaZavimoSelecionar()
}

export function ClickChamaWsExcluirZavimoTodos(): void {
  chamaMsgDaz('respondePerguntaExcluirTodosZavimos', 'Excluir todos da lista?', 'Sim,Não', 'Pedido Online', {
    takes: `${jsonZavimoSelecionado.length} clientes`,
  })
}

export function respondePerguntaExcluirTodosZavimos(resposta: string): void {
  if (resposta === 'Sim') chamaWsExcluirZavimoTodos()
}

export function chamaWsExcluirZavimoTodos(itUsuario = indiceUsuarioLogado): void {
  if (!authorised(rights.deleteAllOnlineGuests, 'chamaWsExcluirZavimoTodos', itUsuario)) return
  fecharTELAListaModal()
  chamaWsExcluirZavimo('', JSON.stringify(jsonZavimoSelecionado))
}

function chamaWsExcluirZavimo(GUID: string, jsonLista = ''): void {
  ChamaServicoAjax('ZavimoBanir', 'retornachamaWsExcluirZavimo', { GUID, jsonLista })
}

export function retornachamaWsExcluirZavimo(texto: string, { Parametros }: Call): void {
  const guest = jsonZavimoSelecionado.find(({ GUID }) => GUID === Parametros.GUID)
  if (!ehNumerico(texto)) Toast(texto.trim() || 'Erro ao chamar excluir Pedido Online!')
  else
    chamaMsgDaz(
      'respondePerguntaContinuarZavimo',
      'Excluído com sucesso! Continuar excluindo?',
      'Sim,Não',
      'Pedido OnLine',
      { about: guest?.Nome ?? `${jsonZavimoSelecionado.length} clientes` },
    )
}
