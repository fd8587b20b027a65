// The fields of the customer register, and how fingers fill them where there is no keyboard.

import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { control } from '../../ui/form'
import { action, type Content, draw, html, type Markup } from '../../ui/html'
import { preparaInputBox } from '../../ui/input/inputs'
import { TecladoQuerty, TecladoQuerty2 } from '../../ui/input/keyboard'
import { Toast } from '../../ui/toast'
import type { CampoCliente } from './register-rules'
import { campo, pedeTeclas, perguntaCampo, preenche } from './touch-fields'

const idOf = (name: CampoCliente): string => `txtClienteCadastro${name}`
export const campoCliente = (name: CampoCliente): HTMLInputElement => campo(idOf(name))

export const entradaCliente = (name: CampoCliente, label: Content, holds: Markup, look = ''): Markup =>
  html`<label class="field ${look}">${label}
    <input id="${idOf(name)}" ${holds} ${action('txtClienteCadastroClick', name)} /></label>`

export const digitos = (count: number): Markup => preparaInputBox({ mascara: '#'.repeat(count) })

export const preencheTelefoneClienteCadastro = preenche(idOf('Telefone'))
export const preencheDDDClienteCadastro = preenche(idOf('DDD'))
export const preencheCPFClienteCadastro = preenche(idOf('CPF'))
export const preencheRGClienteCadastro = preenche(idOf('RG'))
export const preencheClienteCadastroDia = preenche(idOf('Dia'))
export const preencheClienteCadastroMes = preenche(idOf('Mes'))
export const preencheClienteCadastroAno = preenche(idOf('Ano'))
export const preencheMatriculaClienteCadastro = preenche(idOf('Matricula'))

/** Numbers are asked for in the keypad dialog; the other fields get letters below the form. */
const prompts = {
  Telefone: ['preencheTelefoneClienteCadastro', 'Telefone'],
  DDD: ['preencheDDDClienteCadastro', 'DDD'],
  CPF: ['preencheCPFClienteCadastro', 'CPF'],
  RG: ['preencheRGClienteCadastro', 'RG'],
  Dia: ['preencheClienteCadastroDia', 'Dia'],
  Mes: ['preencheClienteCadastroMes', 'Mês'],
  Ano: ['preencheClienteCadastroAno', 'Ano'],
  Matricula: ['preencheMatriculaClienteCadastro', 'Matrícula'],
} as const

const letters = () => control('lblTecladoClienteCadastro')

export function txtClienteCadastroClick(name: CampoCliente): void {
  if (name === 'Senha') ChamatrocasenhaComandaClube()
  else if (name in prompts) {
    const [resposta, placeHolder] = prompts[name as keyof typeof prompts]
    escondeTecladoClienteCadastro()
    perguntaCampo(idOf(name), resposta, placeHolder)
  } else if (pedeTeclas(idOf(name))) {
    const keyboard = name === 'Email' ? TecladoQuerty2 : TecladoQuerty
    draw(letters(), keyboard(idOf(name), 'escondeTecladoClienteCadastro'))
    letters().hidden = false
    campoCliente(name).scrollIntoView({ block: 'nearest' })
  }
}

export function escondeTecladoClienteCadastro(): void {
  letters().hidden = true
}

// A member's PIN is typed unseen, so it is typed twice.

keypadFor({
  answer: ['ComecaTrocaComandaClube', 'confirmaTrocaComandaClube'],
  icon: 'usuario_branco.png',
  maximum: 10,
})

let senhaDigitada = ''

function ChamatrocasenhaComandaClube(): void {
  chamaTecladoNumericoModal('ComecaTrocaComandaClube', 'Senha')
}

export function ComecaTrocaComandaClube(texto: string): void {
  senhaDigitada = texto.trim()
  if (/^\d+$/.test(senhaDigitada)) chamaTecladoNumericoModal('confirmaTrocaComandaClube', 'Repita a Senha')
  else Toast(senhaDigitada ? 'Senha deve ser numérica!' : 'Senha em branco!')
}

export function confirmaTrocaComandaClube(texto: string): void {
  if (texto.trim() === senhaDigitada) campoCliente('Senha').value = senhaDigitada
  else Toast('As senhas não conferem!')
  senhaDigitada = ''
}
