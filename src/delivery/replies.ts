// What the services of customers and deliveries answer: records, or "ERRO:" and the reason.

import { ehTerminalSaidaEntregador } from '../core/downloaded/terminal-kind'
import { type Reader, readAll } from '../core/shape'
import { chamaMsgDaz } from '../ui/dialogs/message'
import { Toast } from '../ui/toast'
import { MensagemErroPadraoSaidaEntregador } from './orders/drivers/exit-terminal'

export const motivoDoErro = (texto: string): string => texto.replace('ERRO:', '').trim()

/** Tells why a step can't be done. Nobody stays at the drivers' exit to close a box. */
export const avisaRecusa = (reason: string): void =>
  ehTerminalSaidaEntregador() ? MensagemErroPadraoSaidaEntregador(reason) : chamaMsgDaz(reason)

/** The records of an answer. When it holds none that can be read, the user is told why, and there is no list. */
export function leRegistros<T extends object>(read: Reader<T>, texto: string): T[] | undefined {
  if (texto.trim().startsWith('ERRO')) return void avisaRecusa(motivoDoErro(texto))
  try {
    return readAll(read, texto)
  } catch (error) {
    Toast(`${texto} - ${error}`)
  }
}
