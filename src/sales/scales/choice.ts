// The scale that weighs for this terminal: one of the venue's.

import teclado from 'lucide-static/icons/keyboard.svg'
import bufe from 'lucide-static/icons/utensils.svg'
import { guard } from '../../core/calls'
import { jsonBalancas } from '../../core/downloaded/records'
import { store, stored } from '../../core/storage'
import { ehNumerico } from '../../core/text'
import { esqueceBalancaPlugin } from '../../device/elgin-scale'
import { cancelar, chamaListaModal, fecharTELAListaModal } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { html } from '../../ui/html'
import { Toast } from '../../ui/toast'
import { listarBalancasBluetooth } from './bluetooth'
import { perguntaModoBalanca, temModoBalanca } from './mode'

/** How a scale is read; one of any other kind is read by the server. */
export const tiposDeBalanca = { terminal: 1, bluetooth: 2 }
/** Stands for a scale's `ID` where weights are typed. */
export const pesoDigitado = -1

/** The scale of this terminal; absent when what the device kept names none. */
export function IDBalancaselecionada(): number | undefined {
  const kept = stored('IDBalancaselecionada') ?? pesoDigitado
  return ehNumerico(kept) ? Number(kept) : undefined
}

function semBalanca(): void {
  store('IDBalancaselecionada', pesoDigitado)
  fecharTELAListaModal()
  Toast('O peso será digitado')
}

listKind('selecionaBalanca', {
  rows: () => jsonBalancas,
  chosen: ({ ID }) => ID === IDBalancaselecionada(),
  buttons: () => [
    cancelar,
    { text: 'Digitar peso', icon: teclado, run: semBalanca },
    ...(temModoBalanca() ? [{ text: 'Modo balança', icon: bufe, run: perguntaModoBalanca }] : []),
  ],
  row: ({ Nome, IP, Porta }) => html`${Nome}${IP && html`<small>${IP}:${Porta}</small>`}`,
})

export function abreTelaEscolheBalanca(): void {
  if (jsonBalancas.length) chamaListaModal('selecionaBalanca', 'Balanca')
  else Toast('Nenhuma balança cadastrada')
}

export function selecionaBalanca(it: number): void {
  if (jsonBalancas[it]!.Tipo === tiposDeBalanca.bluetooth) guard(() => listarBalancasBluetooth(it))
  else selecionaBalancaFinal(it)
}

export function selecionaBalancaFinal(it: number): void {
  const balanca = jsonBalancas[it]!
  store('IDBalancaselecionada', balanca.ID)
  store('jsonBalancaselecionada', JSON.stringify(balanca))
  store('TipoBalancaselecionada', balanca.Tipo)
  store('IPBalancaselecionada', balanca.IP)
  store('PortaBalancaselecionada', balanca.Porta ?? '')
  esqueceBalancaPlugin()
  chamaMsgDaz('', `${balanca.Nome} Selecionada`, 'OK', 'Balança')
}
