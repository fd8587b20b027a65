// Text inputs that refuse what they can't hold, and combo boxes.
import { control } from './form'
import { draw, html, type Markup } from './html'
import { ehPraFocar } from './usage'

export interface Input {
  /**
   * What the input holds: digits as laid out by a mask such as `##` or `##/##`, or a decimal number for a mask with
   * a comma, such as `####,##`. Without a mask it is a text in upper case.
   */
  mascara?: string
  /** Leaves a text in the case typed: e-mail and server addresses. */
  minuscula?: boolean
  /** The field's touch opens a list: it carries a small arrow and nobody types in it. */
  lista?: boolean
  /** How many characters fit. */
  tammax?: number
  /** The screen has its own use for Enter, which otherwise goes on to the next field. */
  enter?: boolean
}

/** The attributes of a text input: `<input id="txtCEP" ${preparaInputBox({ mascara: '########' })} />`. */
export function preparaInputBox({ mascara = '', minuscula, lista, tammax, enter }: Input = {}): Markup {
  const mode = lista ? 'none' : !mascara ? 'text' : mascara.includes(',') ? 'decimal' : 'numeric'
  return html`autocomplete="off" inputmode="${mode}" data-holds="${mascara || (minuscula || lista ? 'text' : 'capitals')}"
    ${tammax && html`maxlength="${tammax}"`} ${lista && html`readonly data-list`} ${enter && html`data-enter`}`
}

/** Digits laid out on a mask of `#` and other characters; what doesn't fit is left out. */
export function maskItpreparado(texto: string, mascara: string): string {
  const digits = texto.replace(/\D/g, '')
  let taken = 0
  let laidOut = ''
  for (const place of mascara) {
    if (taken === digits.length) break
    laidOut += place === '#' ? digits[taken++] : place
  }
  return laidOut
}

/** Digits with one comma at most. */
export const mascaraDecimal = (texto: string): string =>
  texto
    .replace(/[^\d,]/g, '')
    .replace(/,/g, (comma, place, all: string) => (all.indexOf(',') === place ? comma : ''))

function held(texto: string, holds: string): string {
  if (holds === 'text') return texto
  if (holds === 'capitals') return texto.toUpperCase()
  return holds.includes(',') ? mascaraDecimal(texto) : maskItpreparado(texto, holds)
}

/** Two listeners serve the inputs of all forms. */
export function runInputs(root: Document): void {
  root.addEventListener('input', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || !target.dataset.holds) return
    const { value, selectionStart, dataset } = target
    const text = held(value, dataset.holds!)
    if (text === value) return
    target.value = text
    // What stood before the caret stays before it.
    const caret = held(value.slice(0, selectionStart ?? value.length), dataset.holds!).length
    target.setSelectionRange(caret, caret)
  })
  root.addEventListener('keydown', (event) => {
    const { target } = event
    if (event.key !== 'Enter' || !(target instanceof HTMLInputElement)) return
    if (!target.dataset.holds || 'enter' in target.dataset) return
    event.preventDefault()
    event.stopPropagation()
    focoProximoElemento(target)
  })
}

/** Moves the focus to what follows in the same form. */
export function focoProximoElemento(from: HTMLElement): void {
  const all = from
    .closest('.screen, .modal')!
    .querySelectorAll<HTMLElement>('input, select, textarea, button')
  const followers = [...all].slice([...all].indexOf(from) + 1)
  followers.find((next) => next.offsetParent && !next.matches(':disabled, [tabindex="-1"]'))?.focus()
}

/** Fills a combo box: each record shows its `Nome` and stands for its `ID`. Nothing is chosen. */
export function carregaDadoscbLista(
  obj: string,
  registros: readonly { ID: number | string; Nome: string }[],
): void {
  const combo = control<HTMLSelectElement>(obj)
  draw(
    combo,
    registros.map(({ ID, Nome }) => html`<option value="${ID}">${Nome}</option>`),
  )
  combo.selectedIndex = -1
}

/** The `ID` chosen in a combo box, or −1. */
export const ConverteIndiceListaCombo = (obj: string): number => {
  const { value } = control<HTMLSelectElement>(obj)
  return value.trim() === '' || Number.isNaN(Number(value)) ? -1 : Number(value)
}

/** Puts the focus into an input where screens do that by themselves. */
export function focoCombo(obj: string): void {
  if (ehPraFocar()) control(obj).focus()
}
