// The message box: a text and one button an option. The chosen option goes, by name, to the function that asked.
import type { Name, Taking } from '../core/names'
import { answer } from './answer'
import { control, form, hideForm, showForm } from './form'
import { action, draw, html, withBreaks } from './html'
import { messageText } from './toast'

let funcaoRespostaMsgbox: Name | '' = ''
let listOfOpcoes: string[] = []

const frmMensagem = form({
  id: 'frmMensagem',
  modal: true,
  label: 'Mensagem',
  layout: () =>
    html`<h2 id="lblMensagemTitulo"></h2><p id="lblMensagemTexto"></p><div id="lblMensagemOpcoes"></div>`,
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
  draw(control('lblMensagemTitulo'), titulo)
  draw(control('lblMensagemTexto'), withBreaks(messageText(texto)))
  draw(
    control('lblMensagemOpcoes'),
    listOfOpcoes.map(
      (opcao) => html`<button type="button" ${action('chamaFuncaoFinalOpcoes', opcao)}>${opcao}</button>`,
    ),
  )
  showForm(frmMensagem)
}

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
