// A guest orders from the phone only once somebody has released them for a table or a card.

import { jsonOperadores } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { ChamaServicoAjax } from '../../core/server/link'
import { ehCartao, telaVendaAtual } from '../../core/state'
import { ehNumerico } from '../../core/text'
import { ehApp } from '../../device/plugins'
import { nomeDaConta } from '../../tables/changes'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import { chamaCameraleFinal } from '../codes/camera'
import { ChamaWSTransferirZavimo, entregaNaMesa, jsonZavimoSelecionado } from './list'

/** The release under way. The server says which of the numbers it still needs. */
let liberacao = { GUID: '', Mesa: 0, NaMesa: 0 }

/** Who is being released; a code alone doesn't tell that. */
const quem = (): string => jsonZavimoSelecionado.find(({ GUID }) => GUID === liberacao.GUID)?.Nome ?? ''

keypadFor({ answer: ['defineMesaZavimo', 'defineMesaNaZavimo'], describe: quem })

/** Reads the guest's code; without a camera, lists those who wait. */
export async function ChamaLiberaZavimo(itUsuario = indiceUsuarioLogado): Promise<void> {
  if (!authorised(rights.releaseOnlineGuest, 'ChamaLiberaZavimo', itUsuario)) return
  if (ehApp()) await chamaCameraleFinal(chamaLeTextoLiberaZavimo)
  else await ChamaWSTransferirZavimo('waiting')
}

/** A table number may follow the GUID of a guest's code: the guest's word for it counts for nothing. */
export const chamaLeTextoLiberaZavimo = (texto: string): void =>
  chamaWsLiberaZavimoBarras(texto.split('|')[0]!)

export function chamaWsLiberaZavimoBarras(GUID: string): void {
  liberacao = { GUID, Mesa: 0, NaMesa: 0 }
  chamaWsLiberaZavimo()
}

function chamaWsLiberaZavimo(): void {
  const { GUID, Mesa, NaMesa } = liberacao
  ChamaServicoAjax('ZavimoLiberaMesaAtendente', 'retornachamaWsLiberaZavimo', {
    IDAtendente: jsonOperadores[indiceUsuarioLogado]?.ID,
    GUID,
    Mesa,
    telaVenda: telaVendaAtual(),
    NaMesa,
    EntregarNaMesa: Number(entregaNaMesa()),
  })
}

export function retornachamaWsLiberaZavimo(texto: string): void {
  const reply = texto.trim()
  if (reply.toUpperCase() === 'MESA') chamaTecladoDefineMesaZavimo()
  else if (reply.toUpperCase() === 'NAMESA') chamaTecladoDefineNaMesaZavimo()
  else if (reply !== 'OK') Toast(reply || 'Erro ao liberar Pedido Online!')
  else if (ehApp()) Toast(`Liberado com sucesso!\n${feito()}`)
  else
    chamaMsgDaz(
      'respondePerguntaContinuarZavimo',
      'Liberado com sucesso! Continuar liberando?',
      'Sim,Não',
      'Pedido Online',
      { about: feito() },
    )
}

const feito = (): string =>
  [quem(), liberacao.Mesa && nomeDaConta(liberacao.Mesa)].filter(Boolean).join(' → ')

const chamaTecladoDefineMesaZavimo = (): void =>
  chamaTecladoNumericoModal('defineMesaZavimo', ehCartao() ? 'Cartão' : 'Mesa')
const chamaTecladoDefineNaMesaZavimo = (): void => chamaTecladoNumericoModal('defineMesaNaZavimo', 'Na Mesa')

function define(field: 'Mesa' | 'NaMesa', texto: string, invalid: string, askAgain: () => void): void {
  if (ehNumerico(texto)) {
    liberacao[field] = Number(texto)
    chamaWsLiberaZavimo()
  } else {
    askAgain()
    if (texto.trim()) Toast(invalid)
  }
}

export const defineMesaZavimo = (texto: string): void =>
  define('Mesa', texto, ehCartao() ? 'Cartao inválido' : 'Mesa inválida', chamaTecladoDefineMesaZavimo)

export const defineMesaNaZavimo = (texto: string): void =>
  define('NaMesa', texto, 'Mesa inválida', chamaTecladoDefineNaMesaZavimo)
