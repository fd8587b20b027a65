// Couriers of an app, for an order on the board: a quote, the call, and calling him off.

import { guard } from '../../core/calls'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { ChamaServicoAjax } from '../../core/server/link'
import { type Read, shape, text, unchanged } from '../../core/shape'
import { ehNumerico } from '../../core/text'
import { chamaListaModal } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { chamaFormOpcoesModal } from '../../ui/dialogs/options'
import { leRegistros, motivoDoErro } from '../replies'
import { escolhePedidoNoMapa } from './board/board'
import { chaveDe, nomeEmVista, pedidoEmVista } from './in-view'
import { opcoesAppEntregador } from './options'
import { chamaPesquisaTaxaFinal } from './quotes'
import { clickchamaRota, selecoesRota } from './route/screen'

export const ryd = 7
const apps = [
  { ID: 5, Nome: 'Mottu', setting: 'MottuDeliveryApp' },
  { ID: 6, Nome: 'Pick N Go', setting: 'PicknGoDeliveryApp' },
  { ID: 4, Nome: 'Box Delivery', setting: 'BoxDeliveryApp' },
  { ID: ryd, Nome: 'Ryd Entregas', setting: 'RydEntregasDeliveryApp' },
  { ID: 8, Nome: 'Moovery', setting: 'MooveryDeliveryApp' },
  { ID: 9, Nome: 'Machine', setting: 'MachineDeliveryApp' },
  { ID: 10, Nome: 'Sob Demanda Ifood', setting: 'SobDemandaIfoodDeliveryApp' },
] as const

const jsonDeliveryApp = () => apps.filter(({ setting }) => jsonConfiguracoes[setting])

/** The button of a row of the board. */
export function FuncoesAppDelivery(GUIDPedido: string): void {
  escolhePedidoNoMapa(GUIDPedido)
  chamaFormOpcoesModal(opcoesAppEntregador())
}

export type OperacaoDeliveryApp =
  'Orçamento' | 'Chamar' | 'Cancelar' | 'Tracking' | 'CancelarEntregadorChamado'

/** The app that the operation at hand is for; absent where the venue has none of its own choosing. */
export let IDDeliveryAppSelecionado: number | undefined
export const nomeDoApp = (): string | undefined =>
  apps.find(({ ID }) => ID === IDDeliveryAppSelecionado)?.Nome
let operacaoPendente: OperacaoDeliveryApp

export function respondePerguntTipoApp(operacao: OperacaoDeliveryApp): void {
  operacaoPendente = operacao
  const needsApp = operacao === 'Orçamento' || operacao === 'Chamar'
  if (needsApp && jsonDeliveryApp().length > 1)
    chamaListaModal('respondePerguntaTiposDeliveryApp', 'DeliveryApp')
  else respondePerguntaTiposDeliveryApp(0)
}

listKind('respondePerguntaTiposDeliveryApp', { rows: jsonDeliveryApp, describe: nomeEmVista })

export function respondePerguntaTiposDeliveryApp(it: number): void {
  IDDeliveryAppSelecionado = jsonDeliveryApp()[it]?.ID
  if (operacaoPendente === 'Orçamento') chamaPesquisaTaxaFinal(true)
  else if (operacaoPendente === 'Chamar') chamawsChamarEntregadorApp()
  else if (operacaoPendente === 'Cancelar') chamawsCancelaChamaEntregadorAplicativo()
  else if (operacaoPendente === 'Tracking') guard(() => clickchamaRota(selecoesRota.tracking))
  else chamawsCancelaEntregadorAplicativoChamado()
}

const doPedido = () => ({ IDParceiro: jsonConfiguracoes.IDParceiro, ...chaveDe(pedidoEmVista()!) })

/** Tells what became of a request. The board shows how the courier stands once that is read. */
const tell = (texto: string): void =>
  chamaMsgDaz('chamaAtualizaMapaMesasEntergas', texto, 'OK', 'KivPDV', { about: nomeEmVista() })

export function chamawsChamarEntregadorApp(): void {
  // He may have been called, and a second courier is paid for too.
  const onSilence = (): boolean => {
    tell('Não se sabe se o entregador foi chamado. Confira no Status da chamada antes de chamar de novo!')
    return true
  }
  ChamaServicoAjax(
    'chamaEntregadorAplicativo',
    'retornawsChamarEntregadorApp',
    { ...doPedido(), ...(IDDeliveryAppSelecionado && { IDDeliveryAppSelecionado }) },
    { onSilence },
  )
}

export function retornawsChamarEntregadorApp(texto: string): void {
  if (texto !== 'OK') tell(motivoDoErro(texto) || 'Erro ao gerar requisição de saída de entregador!')
  else
    tell(
      'Requisição de chamada de entregador realizada com sucesso. Confira no Status da chamada se houve sucesso na requisição!',
    )
}

function chamawsCancelaChamaEntregadorAplicativo(): void {
  ChamaServicoAjax(
    'cancelaChamaEntregadorAplicativo',
    'retornawsCancelaChamaEntregadorAplicativo',
    doPedido(),
  )
}

export function retornawsCancelaChamaEntregadorAplicativo(texto: string): void {
  if (texto === 'OK') tell('Chamada do entregador cancelada com sucesso!')
  else tell(motivoDoErro(texto) || 'Erro ao gerar cancelar chamada do entregador!')
}

const Motivo = shape({
  cancelCodeId: unchanged,
  description: text,
})
type Motivo = Read<typeof Motivo>
let JsonMotivosCancelamentoEntregaFacilIfood: Motivo[] = []

/** Asked without a reason, the app answers with those that it takes. */
function chamawsCancelaEntregadorAplicativoChamado(motivo?: Motivo): void {
  ChamaServicoAjax('cancelaEntregadorAplicativoChamado', 'retornawsCancelaEntregadorAplicativoChamado', {
    ...doPedido(),
    ...(motivo && { Motivo: motivo.description, CodMotivo: motivo.cancelCodeId ?? '' }),
  })
}

export function retornawsCancelaEntregadorAplicativoChamado(texto: string): void {
  if (!ehNumerico(texto)) {
    JsonMotivosCancelamentoEntregaFacilIfood = leRegistros(Motivo, texto) ?? []
    if (JsonMotivosCancelamentoEntregaFacilIfood.length)
      chamaListaModal('respondePerguntaTiposCancelamentoEntregaFacilIfood', 'Motivo Cancelamento')
  } else if (Number(texto) === 1) tell('Enviada solicitação de cancelamento com sucesso!')
  else tell('Não é possível solicitar o cancelamento no momento!')
}

listKind('respondePerguntaTiposCancelamentoEntregaFacilIfood', {
  rows: () => JsonMotivosCancelamentoEntregaFacilIfood,
  describe: nomeEmVista,
  text: ({ description }) => description,
})

export function respondePerguntaTiposCancelamentoEntregaFacilIfood(it: number): void {
  chamawsCancelaEntregadorAplicativoChamado(JsonMotivosCancelamentoEntregaFacilIfood[it])
}
