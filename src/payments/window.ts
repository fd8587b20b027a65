// The window that covers the screen while a card is charged or given back: what is going on in green, what went wrong
// in red. Whoever opened it closes it; the cashier can't leave it meanwhile.
import { rest } from '../core/rest'
import { montaHeader1LinhaPadrao } from '../ui/builders'
import './window.css'
import { desbloqueiaForm } from '../ui/blocking'
import { control, form, hideForm, isShown, showForm } from '../ui/form'
import { action, draw, html, withBreaks } from '../ui/html'

interface Button {
  id: string
  text: string
  look?: 'primary'
}
const ok: Button = { id: 'ButtonKivTefVenderButton', text: 'OK' }
const sim: Button = { id: 'ButtonKivTefVenderSim', text: 'Sim', look: 'primary' }
const nao: Button = { id: 'ButtonKivTefVenderNao', text: 'Não' }
const desistir: Button = { id: 'ButtonKivTefDesistir', text: 'Desistir' }

let buttons: readonly Button[] = []
let pressed: ((button?: Button) => void) | undefined

const FormTef = form({
  id: 'FormTef',
  modal: true,
  label: 'Cartão',
  layout: () => html`
    <header>${montaHeader1LinhaPadrao('', html`<span id="lblFormTefTitulo"></span>`)}</header>
    <div id="LabelKivTefStatus" class="content" role="status" tabindex="-1" autofocus></div>
    <footer id="LabelKivTefStatusButton" class="buttons"></footer>`,
  onCancel: () => buttons.includes(ok) && ButtonKivTefVenderClick(0),
  keys: () => [
    ...buttons.map((_, index) => ({ key: String(index + 1), run: () => ButtonKivTefVenderClick(index) })),
    { key: 'Enter', when: () => buttons.includes(ok), run: () => ButtonKivTefVenderClick(0) },
  ],
})

/** Opens the window. `titulo` says which payment it is about. */
export function chamaFormTefFinal(titulo = 'Cartão'): void {
  control('lblFormTefTitulo').textContent = titulo
  if (isShown(FormTef)) return
  show('Aguarde...', 'going')
  showForm(FormTef)
  desbloqueiaForm(1)
}

export function fechaFormTefFinal(): void {
  hideForm(FormTef)
}

/** Leaves the last step in sight for so many ms, and closes. */
export async function fechaFormTefEm(time: number): Promise<void> {
  await rest(time)
  fechaFormTefFinal()
}

function show(texto: string, look: 'going' | 'failed', offered: readonly Button[] = []): void {
  const status = control('LabelKivTefStatus')
  draw(status, html`<p>${withBreaks(texto.trim() || 'Erro generico na aplicação TEF.')}</p>`)
  status.dataset.look = look
  buttons = offered
  draw(
    control('LabelKivTefStatusButton'),
    offered.map(
      ({ id, text, look }, index) =>
        html`<button type="button" id="${id}" class="${look}" ${action('ButtonKivTefVenderClick', index)}>${index + 1} - ${text}</button>`,
    ),
  )
  // Whoever waited for a button that is gone goes on without it.
  pressed?.()
  pressed = undefined
}

const choice = (): Promise<Button | undefined> =>
  new Promise((resolve) => {
    pressed = resolve
  })

/** Says what is going on. */
export const kivTef_atualizarLogTela = (texto: string): void => show(texto, 'going')

/** Says what went wrong, until the cashier has read it. */
export async function erroTef(texto: string): Promise<void> {
  show(texto, 'failed', [ok])
  await choice()
}

/** Says what went wrong while the device goes on. Whether the cashier gives up, unless something else shows first. */
export async function erroComSaida(texto: string): Promise<boolean> {
  show(texto, 'failed', [desistir])
  return (await choice()) === desistir
}

/** Asks for a yes or a no. */
export async function perguntaTef(texto: string): Promise<boolean> {
  show(texto, 'going', [sim, nao])
  return (await choice()) === sim
}

export function ButtonKivTefVenderClick(index: number): void {
  pressed?.(buttons[index])
  pressed = undefined
}
