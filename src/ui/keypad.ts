// The keypad dialog: asks for one number or one short text, and hands it by name to the function that asked.
import type { Name, Taking } from '../core/names'
import { answer, asked } from './answer'
import { control, form, hideForm, isShown, showForm } from './form'
import { action, type Content, draw, html } from './html'
import './keypad.css'
import { type ExtraKey, promptOf } from './keypad-for'
import { verificaClick } from './touch'

/** Chooses the screen to return to when an operator's code or password was asked; it never runs. */
let funcaoFecharTela: Name | '' = ''
/** The step that waits for an operator, and how much is asked: 0 for code and password, else the code alone. */
export let funcaoRetornoUsuarioSenha: Name | '' = ''
export let tipoRetUserSenha = 0

const input = () => control<HTMLInputElement>('txtTecladoModal')
const prompt = () => promptOf(asked.funcaoTecladoExecutar)
const resolve = (text: string | (() => string)): string => (typeof text === 'string' ? text : text())

export const frmTecladoNumericoModal = form({
  id: 'frmTecladoNumericoModal',
  modal: true,
  label: 'Teclado',
  layout: () => html`
    <header id="hbTecladoNumericoModal"></header>
    <output id="lblDescricaoTecladoNumericoModal"></output>
    <input id="txtTecladoModal" autocomplete="off" />
    <div id="lblTecladoNumericoModal"></div>`,
  keys: () => [{ key: 'Enter', run: () => colocaTextoModal(13) }],
  onCancel: fechaTecladoModal,
})

/** Asks for a number or a short text. Called while it shows, it asks the new question instead. */
export function chamaTecladoNumericoModal<N extends Name>(
  funcao: (N & Taking<N, [string]>) | '' = '',
  placeHolder = '',
  retorno: Name | '' = '',
  textoPadrao: string | number = '',
  funcaoUsuario: Name | '' = '',
  tipoUsuario = 0,
  _comTeclado = false,
): void {
  asked.funcaoTecladoExecutar = funcao
  funcaoFecharTela = retorno
  funcaoRetornoUsuarioSenha = funcaoUsuario
  tipoRetUserSenha = tipoUsuario
  const { title = placeHolder === 'CPF' ? 'Consumidor' : placeHolder } = prompt()
  draw(
    control('hbTecladoNumericoModal'),
    html`<h2>${resolve(title)}</h2>
      <button type="button" ${action('MenufechaTecladoModal')}>Fechar</button>`,
  )
  draw(control('lblTecladoNumericoModal'), keypad())
  const field = input()
  field.type = placeHolder.includes('Senha') ? 'password' : 'text'
  field.maxLength = prompt().maximum ?? -1
  definePlaceHolderTecladoModal(placeHolder)
  showForm(frmTecladoNumericoModal)
  write(String(textoPadrao))
  field.focus()
}

const key = (value: number | string, face: Content = value): Content =>
  html`<button type="button" ${action('colocaTextoModal', value)}>${face}</button>`

const extraKey = (value: string, extra: ExtraKey | undefined): Content =>
  extra ? key(value, extra.face) : html`<span></span>`

function keypad(): Content {
  const { star, slash } = prompt()
  return [
    [key(7), key(8), key(9), key(10, '⌫')],
    [key(4), key(5), key(6), key(11, 'C')],
    [key(1), key(2), key(3), extraKey('*', star?.())],
    [key(','), key(0), extraKey('/', slash?.()), key(13, 'OK')],
  ]
}

/** Sets the placeholder, or shows the one that was set again. */
export function definePlaceHolderTecladoModal(texto = asked.placeHolderTecladoModal): void {
  asked.placeHolderTecladoModal = texto
  input().placeholder = texto
}

function write(text: string): void {
  input().value = text
  control('lblDescricaoTecladoNumericoModal').textContent = prompt().describe?.(text) ?? ''
}

export const limpaTelaTecladoNumericoModal = (): void => write('')

/** Presses a key: a digit, a comma, 10 (back), 11 (clear), 13 (OK), `*` or `/`. */
export function colocaTextoModal(tecla: number | string, tipoQr: number | string = 0): void {
  asked.tipoSelecionaMesaQr = Number(tipoQr) || 0
  const text = input().value
  const { maximum = Number.POSITIVE_INFINITY, star, slash } = prompt()
  if (tecla === 10) write(text.slice(0, -1))
  else if (tecla === 11) write('')
  else if (tecla === 13) chamaExecutaFuncaoTecladoModal()
  else if (tecla === '*') star?.()?.run()
  else if (tecla === '/') slash?.()?.run()
  else if (text.length < maximum) write(text + tecla)
}

/** OK: hands the text on as it is. */
export function chamaExecutaFuncaoTecladoModal(): void {
  const { staysOpen } = prompt()
  // A code alone is answered while the dialog still shows: a double tap must not answer twice.
  if (staysOpen && tipoRetUserSenha !== 0 && !verificaClick()) return
  answer(asked.funcaoTecladoExecutar, input().value)
  if (!staysOpen) fechaTecladoModal()
}

export function MenufechaTecladoModal(): void {
  if (verificaClick()) fechaTecladoModal()
}

export function fechaTecladoModal(): void {
  if (!isShown(frmTecladoNumericoModal)) return
  hideForm(frmTecladoNumericoModal)
  prompt().onClose?.(funcaoFecharTela)
}
