// What the user learns when a request has no good end. The flow that asked may take that on itself: it declares so
// for its reply function, beside it.
import { chamaMsgDaz } from '../ui/message'
import { Toast } from '../ui/toast'
import { desbloqueiaForm } from './blocking'
import { callByName, guard } from './calls'
import type { Call } from './link'
import type { Name } from './names'
import type { Silence } from './reply-frame'
import { carregaStatusComunicacao } from './status'

/** Why a call has no answer: there is no reply, or the server never finished a long request. */
export type Failure = Silence | 'unfinished'

/** Each answers whether the user has been told all there is to know. */
interface Failures {
  silent?: (call: Call, reason: Failure) => boolean
  refused?: (texto: string, call: Call) => boolean
}
const declared = new Map<string, Failures>()

/** Declares what a flow does itself when the request of a reply function fails. */
export function whenFailed(resposta: Name, failures: Failures): void {
  declared.set(resposta, failures)
}

export function reportSilence(call: Call, reason: Failure): void {
  console.warn(`${call.servico}: ${reason}`)
  if (call.bloqTela === -1) return
  guard(() => {
    if (!declared.get(call.resposta)?.silent?.(call, reason)) exibeMsgSemInternet(reason)
  })
}

const reports: Partial<Record<Failure, string>> = {
  garbled: 'Erro ao ler a resposta do servidor, tente novamente...',
  unfinished: 'Sem respostas do servidor!!!',
}

/** The general report of a failed connection. */
function exibeMsgSemInternet(reason: Failure): void {
  desbloqueiaForm()
  carregaStatusComunicacao(2)
  Toast(reports[reason] ?? 'falha na conexão, tente novamente...')
  callByName('verificaCarregamentocardapioOK')
}

/** The server refused a request, or failed at it: its text goes to the user, and the flow that asked stops there. */
export function callBackEX(texto: string, chamada: Call): void {
  console.warn(`callBackEX: ${chamada.servico}: ${texto}`)
  if (!declared.get(chamada.resposta)?.refused?.(texto, chamada)) chamaMsgDaz('', texto)
}
