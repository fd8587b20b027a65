// Whether the server is reached, and whether records wait for it. Every screen shows both for as long as they last.
import { showConnection } from '../../ui/connection'
import { ReativaSobeVendas, SobeVendas } from '../records/upload'

/** Records leave within a moment while all is well: only those that take longer are worth a word. */
const usualUploadTime = 2000
const probeTime = 5000

let offline = false
let waiting: 'no' | 'briefly' | 'long' = 'no'
let waitingTimer: ReturnType<typeof setTimeout> | undefined
let probeTimer: ReturnType<typeof setInterval> | undefined

let unsent = ''

const show = (): void =>
  showConnection({ offline, unsent: waiting === 'long' || (offline && waiting === 'briefly') ? unsent : '' })

/** Tells how the upload stands: 0 nothing is left to send, 1 these records are on their way, 2 the connection failed. */
export function carregaStatusComunicacao(status: 0 | 1 | 2, registros = unsent): void {
  unsent = registros
  if (status === 0) {
    waiting = 'no'
    clearTimeout(waitingTimer)
  } else if (status === 1 && waiting === 'no') {
    waiting = 'briefly'
    waitingTimer = setTimeout(() => {
      waiting = 'long'
      show()
    }, usualUploadTime)
  } else if (status === 2 && !offline) {
    offline = true
    // Records that wait try again by themselves. Without any, the upload's closing request finds the server back.
    probeTimer = setInterval(() => waiting === 'no' && SobeVendas(), probeTime)
  }
  show()
}

let lastAnswer = Number.NEGATIVE_INFINITY
/** Whether the server has answered anybody since a moment of the page's own time. */
export const answeredSince = (moment: number): boolean => lastAnswer >= moment

/** Any answer, even a refusal, shows that the server is there. What waited for it goes at once. */
export function serverAnswered(): void {
  lastAnswer = performance.now()
  if (!offline) return
  offline = false
  clearInterval(probeTimer)
  show()
  ReativaSobeVendas(1)
}
