// The note that a micro-entrepreneur writes by hand: its number, series and sub-series go with the order.

import { jsonConfiguracoes } from '../core/downloaded/settings'
import type { Parameters } from '../core/server/address'
import { ehCartao, ehEntrega, ehMesa } from '../core/state'
import { store, stored } from '../core/storage'
import { montaHeader1LinhaPadrao } from '../ui/builders'
import { ask, type Waiting } from '../ui/dialogs/answer'
import { pergunta } from '../ui/dialogs/message'
import { control, form, hideForm, showForm } from '../ui/form'
import { action, html } from '../ui/html'
import { preparaInputBox } from '../ui/input/inputs'
import { button } from '../ui/parts'
import { Toast } from '../ui/toast'

const parts = ['NumeroBNF', 'SerieBNF', 'SubSerieBNF'] as const
type Part = (typeof parts)[number]
const input = (part: Part): HTMLInputElement => control<HTMLInputElement>(`txt${part}`)

const frmBNF = form({
  id: 'frmBNF',
  modal: true,
  label: 'Nota MEI',
  layout: () => html`
    <header>${montaHeader1LinhaPadrao('', 'Nota MEI', 'menufechafrmBNF')}</header>
    <div class="content fields">
      <label class="field">Número <input id="txtNumeroBNF" ${preparaInputBox({ mascara: '#'.repeat(19) })} /></label>
      <label class="field">Série <input id="txtSerieBNF" ${preparaInputBox({ tammax: 10 })} /></label>
      <label class="field">Subsérie <input id="txtSubSerieBNF" ${preparaInputBox({ tammax: 10 })} /></label>
    </div>
    <footer class="buttons">
      ${button('Confirmar', action('validaFinalizaVendaBNF'), 'primary')}
    </footer>`,
  // The notes of a block follow each other.
  onShow: () => {
    input('NumeroBNF').value = String(BigInt(stored('NumeroBNF') || 0) + 1n)
    input('SerieBNF').value = stored('SerieBNF') || 'D'
    input('SubSerieBNF').value = stored('SubSerieBNF') || '1'
  },
  focus: () => input('NumeroBNF').select(),
  onHide: () => waiting?.end(),
})

let waiting: Waiting<void> | undefined

/** Asks for the numbers of the note. */
export const pedeNotaMEI = (): Promise<void> =>
  ask((asker) => {
    waiting?.end()
    waiting = asker
    showForm(frmBNF)
  }, menufechafrmBNF)

export function menufechafrmBNF(): void {
  hideForm(frmBNF)
}

/** The note of the sale that is being finished. */
export const notaMEI = (): Record<Part, string> => ({
  NumeroBNF: input('NumeroBNF').value,
  SerieBNF: input('SerieBNF').value,
  SubSerieBNF: input('SubSerieBNF').value,
})

/** The note went with a sale: the next one counts on from it. */
export function atualizaValoresBFN(nota: Parameters): void {
  for (const part of parts) store(part, String(nota[part]))
}

export function validaFinalizaVendaBNF(): void {
  const blank = parts.find((part) => !input(part).value.trim())
  if (blank) {
    Toast('Preencha número, série e subsérie da nota')
    input(blank).focus()
  } else {
    waiting?.answer()
    hideForm(frmBNF)
  }
}

function printing(): number {
  if (ehEntrega()) return 0
  const { ImprimirCupomBalcaoBNF, ImprimirCupomMesaBNF, ImprimirCupomCartaoBNF } = jsonConfiguracoes
  const setting = ehMesa()
    ? ImprimirCupomMesaBNF
    : ehCartao()
      ? ImprimirCupomCartaoBNF
      : ImprimirCupomBalcaoBNF
  return setting ?? 0
}

/** Whether the note gets a printed receipt. */
export async function querComprovanteMEI(): Promise<boolean> {
  if (printing() !== 2) return printing() === 1
  return (await pergunta('Imprimir comprovante MEI?', 'Sim,Não', 'MEI')) === 'Sim'
}
