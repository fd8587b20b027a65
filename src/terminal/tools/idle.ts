// A shared order pad that was left lying: it asks who is there, and without an answer gives up the table that it holds
// and starts anew.
import { emPagamento } from '../../checkout/open'
import { guard } from '../../core/calls'
import { jsonConfiguracoesTerminal } from '../../core/downloaded/settings'
import { ehTerminalLancamento } from '../../core/downloaded/terminal-kind'
import { reiniciaAplicativo } from '../../core/restart'
import { ehMesaCartao, state } from '../../core/state'
import { ehNumerico } from '../../core/text'
import { bloqueiaForm, isBlocked } from '../../ui/blocking'
import { chamaMsgDaz, isAskingFor } from '../../ui/dialogs/message'
import { isShown } from '../../ui/form'

const usualSeconds = 60
const answerTime = 15000

/** In ms, as the settings said at the first touch. With none at all, the terminal never asks. */
let TempoInativoTerminalLancemento: number | undefined
let timerRefTempoInativo: ReturnType<typeof setTimeout> | undefined
let timerRefFinalTempoInativo: ReturnType<typeof setTimeout> | undefined

/** Somebody uses the terminal: the time begins again. */
export function AtivatimerRefTempoInativo(): void {
  // Until the settings have come, those of the last time would hold for good.
  if (!ehTerminalLancamento() || !state.carregamentoCardapioOK) return
  const seconds = jsonConfiguracoesTerminal.TempoInativoTerminalLancemento
  TempoInativoTerminalLancemento ??= (ehNumerico(seconds) ? Number(seconds) : usualSeconds) * 1000
  clearTimeout(timerRefTempoInativo)
  if (TempoInativoTerminalLancemento > 0)
    timerRefTempoInativo = setTimeout(tempoInativoTerminalLancamento, TempoInativoTerminalLancemento)
}

/** Whoever waits for a guest's card or for the server touches nothing, and hasn't left. */
const isBusy = (): boolean =>
  emPagamento() || isBlocked() || ['FormTef', 'frmMercadoPago'].some((id) => isShown({ id }))

function tempoInativoTerminalLancamento(): void {
  AtivatimerRefTempoInativo()
  if (!state.loginOK || !ehMesaCartao() || isBusy() || timerRefFinalTempoInativo) return
  timerRefFinalTempoInativo = setTimeout(() => guard(giveUp), answerTime)
  chamaMsgDaz('respondeTempoInativo', 'Ainda esta aqui?', 'Sim', 'Inatividade')
}

export function respondeTempoInativo(): void {
  clearTimeout(timerRefFinalTempoInativo)
  timerRefFinalTempoInativo = undefined
}

/** The start gives back what the terminal holds. */
function giveUp(): void {
  // Nobody can answer a question that another message has replaced: the next expiry asks again.
  if (isBusy() || !isAskingFor('respondeTempoInativo')) respondeTempoInativo()
  else {
    bloqueiaForm()
    reiniciaAplicativo()
  }
}
