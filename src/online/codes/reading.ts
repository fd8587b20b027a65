// The key "/" of the keypads: a code is read, and its form tells what it stands for.

import { paymentLinkDomain } from '../../core/build-settings'
import { rights } from '../../core/downloaded/rights'
import { ehPDV, ehTerminalSaidaEntregador } from '../../core/downloaded/terminal-kind'
import { ehMesaCartao } from '../../core/state'
import { ehNumerico } from '../../core/text'
import { ehApp } from '../../device/plugins'
import { ehIOS } from '../../device/shell'
import { chamaMP } from '../../payments/pix/polling'
import { temAplicacaoPix } from '../../payments/pix/settings'
import { confirmaTeclado } from '../../sales/panels/keypad'
import { defineCodigoFuncionario } from '../../terminal/operator-prompt'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { frmTecladoNumericoModal, respondeTecladoModal } from '../../ui/dialogs/keypad'
import { perguntaTexto } from '../../ui/dialogs/prompt'
import { isShown } from '../../ui/form'
import { Toast } from '../../ui/toast'
import { chamaLeTextoLiberaZavimo } from '../guests/release'
import { chamaCameraleFinal } from './camera'
import { lePedidoPlavio } from './order'
import { leLinkDaMesa, leQrMercadoPago } from './table'

/** After so many ms the Pix screen first asks whether the table has paid. */
const firstPixQuery = 300

/** Reads a code by the camera; a browser asks for its text. A table that was typed before shows its Pix code instead. */
export async function verificaChamaCameraleBarrasMesaCartao(typed = ''): Promise<void> {
  if (ehNumerico(typed) && temAplicacaoPix() && !ehPDV()) await chamaMP(firstPixQuery, Number(typed))
  else if (ehApp()) await chamaCameraleFinal(leBarrasMesaCartao)
  else {
    const texto = await perguntaTexto('Inserir Texto desejado!')
    if (texto?.trim()) leBarrasMesaCartaoFinal(texto)
  }
}

/** An iPhone passes on numbers alone. */
const leBarrasMesaCartao = (texto: string): void =>
  leBarrasMesaCartaoFinal(ehIOS() && !ehNumerico(texto) ? '' : texto)

export function leBarrasMesaCartaoFinal(lido: string): void {
  const texto = lido.trim()
  if (!texto) Toast('valor em branco inválido!')
  else if (ehNumerico(texto)) chamaSelecionaMesaQrCode(texto)
  else if (texto.startsWith('{')) lePedidoPlavio(texto)
  else if (texto.includes(paymentLinkDomain)) leQrMercadoPago(texto)
  else if (ehMesaCartao()) leLinkDaMesa(texto)
  else if (ehTerminalSaidaEntregador() && texto.includes(',')) {
    if (ehNumerico(texto.split(',')[0])) defineCodigoFuncionario(texto)
  } else {
    codigoDoCliente = texto
    liberaClienteLido()
  }
}

/** A number counts as typed into the keypad that is in front. */
function chamaSelecionaMesaQrCode(numero: string): void {
  if (isShown(frmTecladoNumericoModal)) respondeTecladoModal(numero)
  else confirmaTeclado(numero)
}

/** Kept while somebody who may release the guest is asked for. */
let codigoDoCliente = ''

export function liberaClienteLido(itUsuario = indiceUsuarioLogado): void {
  if (authorised(rights.releaseOnlineGuest, 'liberaClienteLido', itUsuario))
    chamaLeTextoLiberaZavimo(codigoDoCliente)
}
