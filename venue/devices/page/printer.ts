// The printer built into a terminal. Its paper comes out beside the screen, and it can run out.
import { GavetaFinal, lineEnd } from '../../../src/device/print-tags'
import { element, html } from '../../../src/ui/html'
import { drawPaper } from '../../paper/draw'
import type { Device } from './device'

const rollLength = 300

/** Prints all of a text or nothing, and throws `outOfPaper` then: each maker has words of its own for that. */
export type Print = (text: unknown, outOfPaper?: string) => void

const printers = new WeakMap<Device, Print>()

/** The device's printer. It has one from the first time that a stand-in asks for it. */
export function printerOf(device: Device): Print {
  if (!printers.has(device)) printers.set(device, buildPrinter(device))
  return printers.get(device)!
}

function buildPrinter(device: Device): Print {
  const { root } = device.panel(
    'Impressora',
    html`<output></output>
      <div class="buttons">
        <button type="button" value="${rollLength}">Trocar bobina</button>
        <button type="button" value="0">Acabar papel</button>
      </div>
      <div class="papers" tabindex="0" role="log" aria-label="Impressora do terminal"></div>`,
  )
  let paperLeft = 0
  function setPaper(lines: number): void {
    paperLeft = lines
    root.querySelector('output')!.textContent = lines ? `Papel para ${lines} linhas` : 'Sem papel'
  }
  setPaper(rollLength)
  for (const button of root.querySelectorAll('button')) button.onclick = () => setPaper(Number(button.value))

  return (text, outOfPaper = 'Sem papel') => {
    const lines = String(text).split('\n')
    // The drawer opens without paper.
    const needed = text === GavetaFinal(false) ? 0 : lines.length
    const enough = needed <= paperLeft
    setPaper(enough ? paperLeft - needed : 0)
    if (!enough) throw new Error(outOfPaper)
    root
      .querySelector('.papers')!
      .prepend(element(html`<article>${drawPaper(lines.join(lineEnd))}</article>`))
  }
}
