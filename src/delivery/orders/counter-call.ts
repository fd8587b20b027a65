// Calling a customer to the counter, where his order is ready to be picked up.
import { ChamaServicoAjax } from '../../core/server/link'
import { ehNumerico } from '../../core/text'
import { chamaValidaStatusMesaCompleto } from '../../tables/opening/lock-list'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast, toastSuccess } from '../../ui/toast'
import { motivoDoErro } from '../replies'
import { chaveDe, nomeEmVista, pedidoEmVista, pedidoMudou } from './in-view'

export const jaChamadaBalcao = (): void =>
  chamaMsgDaz('Chamada não efetuada (Já foi chamado em outro momento).')

export function verificaChamadaBalcao(): void {
  chamaValidaStatusMesaCompleto('wsChamarRetBalcaoDepoisStatus')
}

export function wsChamarRetBalcaoDepoisStatus(): void {
  const pedido = pedidoEmVista()
  if (pedido)
    ChamaServicoAjax('chamarRetBalcao', 'retornawsChamarRetBalcao', chaveDe(pedido), { time: 30000 })
}

export function retornawsChamarRetBalcao(texto: string): void {
  if (!ehNumerico(texto)) Toast(motivoDoErro(texto) || 'Erro na chamada do cliente')
  else if (Number(texto) <= 0) Toast('Não chamou cliente. provavelmente já tem outra chamada.')
  else {
    toastSuccess(`Chamada OK\n${nomeEmVista()}`)
    pedidoMudou()
  }
}
