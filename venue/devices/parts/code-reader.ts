// The shell's code reader: it reads what the computer's camera sees. Where there is none, one of the demo venue's codes
// can be held before it.

// `package.json` names the very version of the decoder that barcode-detector asks for: update the two together.
import decoder from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { rest } from '../../../src/core/rest'
import { element, html } from '../../../src/ui/html'
import { sampleCodes } from '../../demo/codes'
import type { Device, Options } from '../page/device'
import { qrPicture } from '../qr-picture'

const betweenLooks = 100
const pictureSize = 600

/** Loaded at the first reading, with its decoder from the venue and not from the internet. */
async function detectorFor(formats: string) {
  const { BarcodeDetector, prepareZXingModule } = await import('barcode-detector/ponyfill')
  prepareZXingModule({ overrides })
  return new BarcodeDetector({ formats: formats.toLowerCase().split(',') as 'qr_code'[] })
}
const overrides = { locateFile: () => decoder }

/** Absent where there is no camera; one that is refused is a failure. */
async function camera(): Promise<MediaStream | undefined> {
  try {
    return await navigator.mediaDevices?.getUserMedia({ video: { facingMode: 'environment' } })
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') throw new Error('Câmera recusada')
    return undefined
  }
}

const viewfinder = (prompt: string): HTMLDialogElement =>
  element(html`<dialog aria-label="Leitor de códigos">
    <form method="dialog">
      <h2>${prompt}</h2>
      <video autoplay muted playsinline width="300" hidden></video>
      <label>Sem câmera? Mostre um código
        <select><option></option>${Object.keys(sampleCodes).map((title) => html`<option>${title}</option>`)}</select>
      </label>
      <button>Cancelar</button>
    </form>
  </dialog>`)

/** What is before the reader now. */
async function sight(dialog: HTMLDialogElement): Promise<ImageBitmapSource | undefined> {
  const held = sampleCodes[dialog.querySelector('select')!.value]
  const video = dialog.querySelector('video')!
  if (!held) return video.readyState >= video.HAVE_CURRENT_DATA ? video : undefined
  const picture = Object.assign(new Image(), { src: qrPicture(held) })
  await picture.decode()
  const canvas = new OffscreenCanvas(pictureSize, pictureSize)
  canvas.getContext('2d')!.drawImage(picture, 0, 0, pictureSize, pictureSize)
  return canvas
}

async function scan({ prompt, formats }: Options): Promise<string> {
  const detector = await detectorFor(String(formats))
  const stream = await camera()
  const dialog = viewfinder(String(prompt))
  Object.assign(dialog.querySelector('video')!, { srcObject: stream ?? null, hidden: !stream })
  document.body.append(dialog)
  dialog.showModal()
  try {
    while (dialog.open) {
      const seen = await sight(dialog)
      const [code] = seen ? await detector.detect(seen) : []
      if (code) return code.rawValue
      await rest(betweenLooks)
    }
    throw new Error('cancelled')
  } finally {
    for (const track of stream?.getTracks() ?? []) track.stop()
    dialog.close()
    dialog.remove()
  }
}

export default function codeReader(device: Device): void {
  device.offer('barcodeScanner', 'Camera', { scan })
  device.panel('Câmera', html`<a href="/codigos/" target="_blank">Códigos de clientes, mesas e pedidos</a>`)
}
