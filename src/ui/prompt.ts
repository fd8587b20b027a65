// A question that is answered with one line of text.
import { control, form, hideForm, showForm } from './form'
import { action, html } from './html'

let answered: ((text: string | null) => void) | undefined

const frmPergunta = form({
  id: 'frmPergunta',
  modal: true,
  label: 'Pergunta',
  layout: () => html`
    <label for="txtPergunta" id="lblPergunta"></label>
    <input id="txtPergunta" autocomplete="off" />
    <button type="button" ${action('cancelaPergunta')}>Cancelar</button>
    <button type="button" ${action('confirmaPergunta')}>OK</button>`,
  keys: () => [{ key: 'Enter', run: confirmaPergunta }],
  onCancel: cancelaPergunta,
})

/** Asks for a line of text. Nothing (`null`) comes back when the question is cancelled. */
export function perguntaTexto(pergunta: string, textoPadrao = ''): Promise<string | null> {
  control('lblPergunta').textContent = pergunta
  control<HTMLInputElement>('txtPergunta').value = textoPadrao
  showForm(frmPergunta)
  return new Promise((resolve) => {
    answered = resolve
  })
}

function close(text: string | null): void {
  hideForm(frmPergunta)
  answered?.(text)
}

export function confirmaPergunta(): void {
  close(control<HTMLInputElement>('txtPergunta').value)
}

export function cancelaPergunta(): void {
  close(null)
}
