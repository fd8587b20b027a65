// The scale that weighs for this terminal: one of the venue's.

import { jsonBalancas } from '../../core/downloaded/records'
import { callLater } from '../../core/later'
import { store, stored } from '../../core/storage'
import { esqueceBalancaPlugin } from '../../device/elgin-scale'
import { html } from '../../ui/html'
import { chamaListaModal } from '../../ui/list-dialog'
import { listKind } from '../../ui/list-kinds'
import { Toast } from '../../ui/toast'

/** The kind of a scale that is paired with the device. */
const bluetooth = 2

listKind('selecionaBalanca', {
  rows: () => jsonBalancas,
  chosen: ({ ID }) => String(ID) === stored('IDBalancaselecionada'),
  row: ({ Nome, IP, Porta }) => html`${Nome}${IP && html`<small>${IP}:${Porta}</small>`}`,
})

export function abreTelaEscolheBalanca(): void {
  if (jsonBalancas.length) chamaListaModal('selecionaBalanca', 'Balanca')
  else Toast('Nenhuma balança cadastrada')
}

export function selecionaBalanca(it: number): void {
  if (jsonBalancas[it]!.Tipo === bluetooth) callLater('listarBalancasBluetooth', it)
  else selecionaBalancaFinal(it)
}

export function selecionaBalancaFinal(it: number): void {
  const balanca = jsonBalancas[it]!
  store('IDBalancaselecionada', balanca.ID)
  store('jsonBalancaselecionada', JSON.stringify(balanca))
  esqueceBalancaPlugin()
  Toast(`${balanca.Nome} Selecionada`)
}
