// What can be done with the guest on the desk: the buttons below it, their keys, and the steps that only they start.

import bloqueia from 'lucide-static/icons/ban.svg'
import credito from 'lucide-static/icons/banknote-arrow-up.svg'
import finaliza from 'lucide-static/icons/check.svg'
import desbloqueia from 'lucide-static/icons/lock-open.svg'
import edita from 'lucide-static/icons/pencil.svg'
import atualiza from 'lucide-static/icons/refresh-cw.svg'
import conhecido from 'lucide-static/icons/user-check.svg'
import cancela from 'lucide-static/icons/x.svg'
import { guard } from '../../core/calls'
import { rights } from '../../core/downloaded/rights'
import { ehPDV, ehPOS } from '../../core/downloaded/terminal-kind'
import { carregaConfiguracoes } from '../../terminal/download'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { control } from '../../ui/form'
import { action, draw } from '../../ui/html'
import type { Key } from '../../ui/input/keys'
import { badge } from '../../ui/parts'
import { Toast, toastSuccess } from '../../ui/toast'
import { chamaTecladoCreditoPortariaFinal } from '../accounts/card-credit'
import { BloqueiaClientePortaria, BloqueiaDesbloqueiaClientePortaiaFinal } from '../guest-block'
import { keyedButton } from '../keyed-button'
import { chamaTecladoCartaoPortariaFinal } from './checks'
import { BloquearPortaria, desk, focusOn } from './fields'
import { chamaMudaPrePago, comPrePago } from './prepaid'
import { iniciaTelaPortaria } from './screen'
import { ticketKeys } from './tickets'

export function carregaFooterPortaria(): void {
  const cliente = desk.jsonClienteSelecionado
  const blocked = cliente?.Bloqueado
  draw(
    control('lblPortariaCliente'),
    cliente && (blocked ? badge('danger', bloqueia, 'Bloqueado') : badge('ok', conhecido, 'Cadastrado')),
  )
  draw(control('ftbPortaria'), [
    keyedButton('Atualizar Configuração', 'F5', action('atualizaConfigPortaria'), atualiza),
    desk.CamposPortariaBlock && keyedButton('Editar', 'F4', action('liberaPortaria'), edita),
    keyedButton('Cancelar', 'F8', action('iniciaTelaPortaria'), cancela),
    cliente &&
      (blocked
        ? keyedButton('Desbloquear', 'F3', action('chamaDesbloquearClientePortaria'), desbloqueia)
        : keyedButton('Bloqueia', 'F3', action('chamaBloqueiaClientePortariaPelaPortaria'), bloqueia)),
    !cliente &&
      ehPDV() &&
      comPrePago() &&
      keyedButton('Crédito', 'F10', action('chamaTecladoCreditoPortariaFinal'), credito),
    keyedButton('Finalizar', 'F9', action('chamaTecladoCartaoPortariaFinal'), finaliza, 'primary'),
  ])
}

export function deskKeys(): Key[] {
  return [
    { key: 'F2', run: chamaMudaPrePago },
    {
      key: 'F3',
      when: () => desk.jsonClienteSelecionado !== undefined,
      run: () =>
        desk.jsonClienteSelecionado!.Bloqueado
          ? chamaDesbloquearClientePortaria()
          : chamaBloqueiaClientePortariaPelaPortaria(),
    },
    { key: 'F4', when: () => !ehPOS() && desk.CamposPortariaBlock, run: () => liberaPortaria() },
    { key: 'F5', run: atualizaConfigPortaria },
    ...ticketKeys,
    { key: 'F8', run: iniciaTelaPortaria },
    { key: 'F9', run: chamaTecladoCartaoPortariaFinal },
    { key: 'F10', run: chamaTecladoCreditoPortariaFinal },
  ]
}

export function atualizaConfigPortaria(): void {
  guard(() => carregaConfiguracoes('retornaConfigPortaria'))
}

export function retornaConfigPortaria(): void {
  iniciaTelaPortaria()
  toastSuccess('Atualizado com sucesso!')
}

/** From here on the registration changes the guest's record too. */
export function liberaPortaria(it = indiceUsuarioLogado): void {
  if (!authorised(rights.releaseDoorFields, 'liberaPortaria', it)) return
  BloquearPortaria(false)
  carregaFooterPortaria()
  focusOn('RG')
  Toast('Edição liberada')
}

export function chamaBloqueiaClientePortariaPelaPortaria(it = indiceUsuarioLogado): void {
  if (authorised(rights.blockGuest, 'chamaBloqueiaClientePortariaPelaPortaria', it))
    guard(() => BloqueiaClientePortaria(desk.jsonClienteSelecionado!, showBlock))
}

export function chamaDesbloquearClientePortaria(it = indiceUsuarioLogado): void {
  if (authorised(rights.unblockGuest, 'chamaDesbloquearClientePortaria', it))
    BloqueiaDesbloqueiaClientePortaiaFinal(false, '', desk.jsonClienteSelecionado!, showBlock)
}

function showBlock(Bloqueado: boolean, MotivoBloqueio: string): void {
  Object.assign(desk.jsonClienteSelecionado!, { Bloqueado, MotivoBloqueio })
  carregaFooterPortaria()
  focusOn('Sexo')
}
