// A cash register whose cards are taken by a remote pinpad, or by the TEF hub on its PC. A request's number is kept on
// the device as soon as it is known, so that it is never sent twice because its end was missed.
import { jsonFormasDePagamento } from '../../../core/downloaded/records'
import { restored, store } from '../../../core/storage'
import type { Cobranca } from '../../integrations'
import { anota, type Guardado } from '../../kept'
import { type Estorno, estornoSemResposta } from '../../refund'
import { nomeDoPagamento, pagamentoSemResposta, recusaPagamento } from '../../result'
import { chamaFormTefFinal, erroTef, fechaFormTefFinal } from '../../window'
import {
  iniciaVendaPOSPinPadFinal,
  keepAsking,
  noAnswer,
  type Outcome,
  retornaVerificaVendaPOSPinPad,
  type Sent,
} from './exchange'
import { requestTypes } from './wire'

/** Gets the result of a charge that arrives after the cashier was told that its outcome isn't known. */
type Late = (cobranca: Cobranca, jsonResult: string) => void

/** Closes the window, once the cashier has read a failure. */
async function close(outcome: Outcome): Promise<void> {
  if (outcome.end !== 'done') await erroTef(outcome.text)
  fechaFormTefFinal()
}

/**
 * Charges a payment. Gives the device's result as JSON, for the caller to judge. Without one the cashier has been told,
 * and the payment has left the list.
 */
export async function iniciaVendaPOSPinPad(cobranca: Cobranca, late: Late): Promise<string | undefined> {
  const { pagamento, forma, Valor, kind } = cobranca
  chamaFormTefFinal(nomeDoPagamento(pagamento))
  const sent = await iniciaVendaPOSPinPadFinal(requestTypes.sale, forma, Valor, kind, (sent) =>
    keepAsking(sent, (jsonResult) => late(cobranca, jsonResult)),
  )
  if ('end' in sent) return endSale(cobranca, sent)
  anota(pagamento, { IDRequisicao: sent.ID })
  return followSale(cobranca, sent, late)
}

/** Takes up a charge that was running when the page ended. It ends like any other. */
export async function retomaVendaPOSPinPad(
  { Conta, Notas, ...pagamento }: Guardado,
  kind: number,
  late: Late,
): Promise<{ cobranca: Cobranca; jsonResult: string | undefined } | undefined> {
  const forma = jsonFormasDePagamento.find(({ ID }) => ID === pagamento.ID)!
  const cobranca = {
    pagamento,
    forma,
    kind,
    Valor: pagamento.Valor,
    GUIDVendaPOS: pagamento.GUIDVendaPOS!,
    Conta,
  }
  if (!Notas?.IDRequisicao) return void pagamentoSemResposta(cobranca)
  chamaFormTefFinal(nomeDoPagamento(pagamento))
  return { cobranca, jsonResult: await followSale(cobranca, { ID: String(Notas.IDRequisicao), kind }, late) }
}

async function followSale(cobranca: Cobranca, sent: Sent, late: Late): Promise<string | undefined> {
  const outcome = await retornaVerificaVendaPOSPinPad(sent)
  const jsonResult = await endSale(cobranca, outcome)
  if (outcome.end === 'unknown') keepAsking(sent, (jsonResult) => late(cobranca, jsonResult))
  return jsonResult
}

async function endSale(cobranca: Cobranca, outcome: Outcome): Promise<string | undefined> {
  await close(outcome)
  if (outcome.end === 'done') return outcome.jsonResult
  if (outcome.end === 'failed') recusaPagamento(cobranca)
  else pagamentoSemResposta(cobranca)
}

/** The refunds whose end this terminal hasn't seen, each with the GUID of its payment. */
type Open = Sent & { GUID: string }
const key = 'jsonEstornosPinPadPOS'

function remember(GUID: string, sent?: Sent): void {
  const others = restored<Open[]>(key).filter((open) => open.GUID !== GUID)
  store(key, JSON.stringify(sent ? [...others, { ...sent, GUID }] : others))
}

/** Gives a payment back. Gives the device's record of that as JSON; without one the cashier has been told. */
export async function iniciaCancelamentoPOSPinPad(estorno: Estorno): Promise<string | undefined> {
  const { GUID } = estorno.pagamento
  chamaFormTefFinal(`Estorno: ${nomeDoPagamento(estorno.pagamento)}`)
  const earlier = restored<Open[]>(key).find((open) => open.GUID === GUID)
  let outcome = earlier && (await retornaVerificaVendaPOSPinPad(earlier))
  if (!outcome || (outcome.end !== 'done' && outcome !== noAnswer)) outcome = await requestRefund(estorno)
  if (outcome.end !== 'unknown') remember(GUID)
  await close(outcome)
  if (outcome.end === 'done') return outcome.jsonResult
  if (outcome.end === 'unknown') estornoSemResposta(estorno)
}

async function requestRefund({ pagamento: { GUID }, resultado, kind }: Estorno): Promise<Outcome> {
  const sent = await iniciaVendaPOSPinPadFinal(requestTypes.refund, resultado, 0, kind, (sent) =>
    remember(GUID, sent),
  )
  if ('end' in sent) return sent
  remember(GUID, sent)
  return retornaVerificaVendaPOSPinPad(sent)
}
