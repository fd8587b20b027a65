// The line on which a remote pinpad says what it is doing, below the time of day.
import alerta from 'lucide-static/icons/triangle-alert.svg'
import { ehPinPadPOS } from '../../../core/downloaded/terminal-kind'
import { glyph } from '../../../ui/builders'
import { control } from '../../../ui/form'
import { draw, html, withBreaks } from '../../../ui/html'

/** The colour kinds of the line. */
export const statusKinds = { well: 0, failed: 1 } as const

let TextoStatusPOS = ''
let CorStatusPOS = 0
/** What stands there: the same is not drawn, nor read aloud, again. */
let drawn = ''

/** Says it on a remote pinpad. Other terminals stay silent. */
export function strPOS(msgPos: string, tipoMsgPos: number = statusKinds.well): void {
  if (!ehPinPadPOS()) return
  // The clock goes on from the first status.
  if (!drawn) setInterval(atualizaStatusPinPadPOS, 500)
  TextoStatusPOS = msgPos
  CorStatusPOS = tipoMsgPos
  atualizaStatusPinPadPOS()
}

function atualizaStatusPinPadPOS(): void {
  const time = new Date().toTimeString().slice(0, 5)
  const failed = CorStatusPOS === statusKinds.failed
  const status = html`<time>${time}</time> ${failed && glyph(alerta)}<span>${withBreaks(TextoStatusPOS)}</span>`
  if (String(status) === drawn) return
  drawn = String(status)
  const line = control('lblStatusPOSPinPad')
  line.classList.toggle('failed', failed)
  draw(line, status)
}
