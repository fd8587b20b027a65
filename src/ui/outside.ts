// What leaves this page: other pages, and texts for other programs.
import { ehApp } from '../device/plugins'

/** Opens an address in a window of its own. The device shell has none: there it does nothing. */
export function abrirPagina(endereco: string, janela = '_blank'): void {
  if (!ehApp()) window.open(endereco, janela)
}

/** Copies a text. The browser's clipboard is closed to pages without https, so the text is selected and copied. */
export function copyToClipboard(texto: string): void {
  const field = document.createElement('textarea')
  field.value = texto
  // Inside the dialog on top: nothing outside it can be selected.
  const place = [...document.querySelectorAll('dialog[open]')].at(-1) ?? document.body
  place.append(field)
  field.select()
  document.execCommand('copy')
  field.remove()
}
