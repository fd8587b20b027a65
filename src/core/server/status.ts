// Whether the server is reached, and whether records wait for it. Every screen shows both for as long as they last.
import { showConnection } from '../../ui/connection'
import { SobeVendas } from '../records/upload'

/** Records leave within a moment while all is well: only those that take longer are worth a word. */
const usualUploadTime = 2000
const probeTime = 5000

let offline = false
let waiting: 'no' | 'briefly' | 'long' = 'no'
let waitingTimer: ReturnType<typeof setTimeout> | undefined
let probeTimer: ReturnType<typeof setInterval> | undefined

const show = (): void =>
  showConnection({ offline, waiting: waiting === 'long' || (offline && waiting === 'briefly') })

/** Tells how the upload stands: 0 nothing is left to send, 1 records are on their way, 2 the connection failed. */
export function carregaStatusComunicacao(status: 0 | 1 | 2): void {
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

/** Any answer, even a refusal, shows that the server is there. */
export function serverAnswered(): void {
  if (!offline) return
  offline = false
  clearInterval(probeTimer)
  show()
}
