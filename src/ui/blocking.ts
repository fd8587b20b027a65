// The layer that covers the screen while the user must wait. It takes no focus, so that whoever was typing goes on
// where they were.

import { ehPinPadPOS } from '../core/downloaded/kinds'
import { control, topForm } from './form'
import { type Content, draw, element, html } from './html'
import { typeWhatWaited } from './input/type-ahead'
import { waitingCard } from './parts'
import { picture } from './pictures'
import './blocking.css'

let layer: HTMLElement | undefined
let hiding: ReturnType<typeof setTimeout> | undefined

/** Whether the screen is covered: touches do nothing then, and keys wait. */
export const isBlocked = (): boolean => layer?.isConnected === true

/** Covers the screen with the waiting card, which may show a picture of `imagens`. Shown again before it was hidden, it simply stays. */
export function bloqueiaForm(image = '', size = 70, text: Content = 'Aguarde'): void {
  clearTimeout(hiding)
  // A remote pinpad shows the payment's own steps.
  if (ehPinPadPOS()) return
  layer ??= element(html`<div id="frmBloqueio" popover="manual" role="status"></div>`)
  const shown = image
    ? html`<img src="${picture(image)}" width="${size}" height="${size}" alt="" />`
    : undefined
  draw(layer, waitingCard(text, shown))
  // An open dialog takes every touch that isn't inside it.
  const top = topForm()
  const host = top?.modal ? control(top.id) : document.body
  if (layer.parentElement === host) return
  host.append(layer)
  layer.showPopover()
}

/** Frees the screen a little later, so that the next request of a chain finds it still covered. */
export function desbloqueiaForm(delay = 300): void {
  clearTimeout(hiding)
  hiding = setTimeout(() => {
    layer?.remove()
    typeWhatWaited()
  }, delay)
}
