// The message box: a text and a button for each option. The chosen option goes by name to the function that asked.
import type { Name, Taking } from '../core/names'
import { ehApp } from '../device/plugins'
import { answer } from './answer'
import { montaHeader1LinhaPadrao } from './builders'
import { control, form, hideForm, showForm } from './form'
import { action, draw, html, Markup, withBreaks } from './html'
import './message.css'
import { messageText } from './toast'

let funcaoRespostaMsgbox: Name | '' = ''
let listOfOpcoes: string[] = []

const frmMensagem = form({
  id: 'frmMensagem',
  modal: true,
  label: 'Mensagem',
  layout: () => html`
    <header>${montaHeader1LinhaPadrao('', html`<span id="lblMensagemTitulo"></span>`)}</header>
    <div class="content" id="lblMensagemTexto"></div>
    <footer class="buttons" id="lblMensagemOpcoes"></footer>`,
  // A message is left like this; a question waits for its answer.
  onCancel: () => {
    if (listOfOpcoes.length === 1) chamaFuncaoFinalOpcoes(listOfOpcoes[0]!)
  },
  keys: () =>
    ehApp()
      ? []
      : listOfOpcoes.map((opcao, index) => ({
          key: String(index + 1),
          when: () => opcao !== '',
          run: () => chamaFuncaoFinalOpcoes(opcao),
        })),
})

/** Shows a message, or asks: the options are separated by commas, and the chosen one goes to the named function. */
export function chamaMsgDaz(texto: unknown): void
export function chamaMsgDaz<N extends Name>(
  resposta: (N & Taking<N, [string]>) | '',
  texto: unknown,
  opcoes?: string,
  titulo?: string,
): void
export function chamaMsgDaz(...args: [unknown] | [Name | '', unknown, string?, string?]): void {
  const [resposta, texto, opcoes = 'OK', titulo = 'KivPDV'] =
    args.length === 1 ? ['' as const, args[0]] : args
  funcaoRespostaMsgbox = resposta
  listOfOpcoes = opcoes.split(',')
  const said = texto instanceof Markup ? texto : html`<p>${withBreaks(messageText(texto))}</p>`
  draw(control('lblMensagemTitulo'), titulo)
  draw(
    control('lblMensagemTexto'),
    // With several options nothing is chosen by an Enter that was meant for the screen below.
    html`<div class="stack" ${listOfOpcoes.length > 1 && html`tabindex="-1" autofocus`}>${said}</div>`,
  )
  draw(control('lblMensagemOpcoes'), listOfOpcoes.map(option))
  showForm(frmMensagem)
}

const option = (opcao: string, index: number, { length }: readonly string[]) =>
  opcao &&
  html`<button type="button" class="${index === 0 && 'primary'}" ${length === 1 && html`autofocus`} ${action('chamaFuncaoFinalOpcoes', opcao)}>
    ${length > 1 && !ehApp() && html`<kbd>${index + 1}</kbd>`}${opcao}
  </button>`

/** The message box with one or two buttons. */
export function msgKiv(texto: unknown): void
export function msgKiv<N extends Name>(
  resposta: (N & Taking<N, [string]>) | '',
  texto: unknown,
  botao1?: string,
  botao2?: string,
  titulo?: string,
): void
export function msgKiv(...args: [unknown] | [Name | '', unknown, string?, string?, string?]): void {
  const [resposta, texto, botao1 = '', botao2 = '', titulo] =
    args.length === 1 ? ['' as const, args[0]] : args
  const first = botao1.trim() ? botao1 : 'OK'
  chamaMsgDaz(resposta as 'chamaFuncaoFinalOpcoes', texto, botao2 ? `${first},${botao2}` : first, titulo)
}

/** Closes the box and hands the option on. */
export function chamaFuncaoFinalOpcoes(opcao: string): void {
  hideForm(frmMensagem)
  answer(funcaoRespostaMsgbox, opcao)
}
