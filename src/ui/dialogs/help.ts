// F1 on the sales screen: what its keys do now. Choosing a row does the same as its key, so that the list serves who
// doesn't know the keys yet, and teaches them.
import './help.css'
import { topForm } from '../form'
import { html } from '../html'
import { type Key, keyLabel, press } from '../input/keys'
import { chamaListaModal } from './list-dialog'
import { listKind } from './list-kinds'

let jsonF1: readonly Key[] = []

listKind('SelecionaOpcaoAjuda', {
  rows: () => jsonF1,
  // A key is looked for by its name too.
  text: ({ key, text }) => `${text} ${keyLabel(key)}`,
  mark: ({ key }) => html`<kbd>${keyLabel(key)}</kbd>`,
  row: ({ text }) => html`${text}`,
})

export function chamaModalAjuda(): void {
  jsonF1 =
    topForm()
      ?.keys?.()
      .filter(({ text }) => text) ?? []
  chamaListaModal('SelecionaOpcaoAjuda', 'Ajuda')
}

export function SelecionaOpcaoAjuda(posicao: number): void {
  press(jsonF1[posicao]!.key)
}
