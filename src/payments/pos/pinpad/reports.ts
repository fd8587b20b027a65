// What a remote pinpad reports of the request that it runs. Reports are records: they wait on the device until the
// server has them. The request is on the device too while it runs, so that a restart can't leave it unanswered.

import { guard } from '../../../core/calls'
import { keep } from '../../../core/records/store'
import { guid, number, type Read, shape, text } from '../../../core/shape'
import { restored, store } from '../../../core/storage'
import { state } from '../state'
import { outcomeUnknown, requestStates } from './wire'

/** What the server hands over. */
export const Requisicao = shape({
  ID: number,
  GUID: guid,
  Tipo: number,
  /** In reais. */
  Valor: number,
  IDTipoAplicacao: number,
  /** The payment form of a sale, the result of the sale that a refund gives back, or the text of a print. */
  jsonFormaDePagamento: text,
  Aplicacao: number,
})
export type Requisicao = Read<typeof Requisicao>
export type Running = Pick<Requisicao, 'ID' | 'GUID' | 'Tipo'>

const key = 'jsonPinPadPOS'
export let running: Running | undefined

export function beginRequest({ ID, GUID, Tipo, Aplicacao }: Requisicao): void {
  store(key, JSON.stringify([{ ID, GUID, Tipo }]))
  running = { ID, GUID, Tipo }
  Object.assign(state, { emTransacaoPOS: true, tipoAppChamadaPOS: Number(Aplicacao) || 0 })
}

/** A step of the running request. On any other terminal, and between requests, nobody listens. */
export function statusPagamentoPinPadPOS(StatusStr: string): void {
  if (!running) return
  const { ID } = running
  const Status = String(requestStates.running)
  guard(() => keep({ jsonRetornoPinPadPOS: [{ ID, Status, StatusStr, jsonResult: '', Upload: 0 }] }))
}

async function end({ ID, Tipo }: Running, Status: number, StatusStr: string, jsonResult = ''): Promise<void> {
  await keep({
    jsonRetornoPinPadPOS: [{ ID, Status: String(Status), StatusStr, jsonResult, Upload: 0, Tipo }],
  })
  if (running && running.ID !== ID) return
  running = undefined
  state.emTransacaoPOS = false
  store(key, '')
}

/** The device has answered: whoever asked judges the result. */
export const seguePagamentoPinPadPOS = (
  request: Running,
  jsonResult: string,
  StatusStr = 'Transacao Autorizada',
): Promise<void> => end(request, requestStates.done, StatusStr, jsonResult)

const longestText = 500

/** Some plug-ins answer with a list that repeats itself: its first piece says all. */
export function shortened(text: string): string {
  const [first = '', second, third] = text.split(',')
  return third !== undefined && second === third
    ? `${first.slice(0, longestText)}]`
    : text.slice(0, longestText)
}

export const erroPagamentoPinPadPOS = (request: Running, StatusStr: string): Promise<void> =>
  end(request, requestStates.failed, shortened(StatusStr))

/** The device's answer to a request that was running when the page ended has gone with that page. */
export async function reportInterrupted(): Promise<void> {
  const [interrupted] = restored<Running[]>(key)
  if (interrupted && !running) await erroPagamentoPinPadPOS(interrupted, outcomeUnknown)
}
