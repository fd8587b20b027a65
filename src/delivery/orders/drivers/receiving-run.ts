// Receiving several orders in one go: each is loaded and paid as the cashier would, and the first refusal ends the run.
import { iniciaPagamento } from '../../../checkout/finish/finish'
import { validaDadosPagamento } from '../../../checkout/finish/validation'
import { abreFechaTelaPagamento } from '../../../checkout/opening'
import { goOn } from '../../../core/calls'
import { ehPDV } from '../../../core/downloaded/kinds'
import { documentos } from '../../../fiscal/kinds'
import { cancelaOperacaoAtual } from '../../../sales/cancel'
import { Toast, toastSuccess } from '../../../ui/toast'
import { verificaClick } from '../../../ui/touch'
import { defineValoresVariaveisEntregas } from '../../customers/search'
import { pedidoAtual, state } from '../../state'
import { chaveDe } from '../in-view'
import type { PedidoAReceber } from '../records'
import { emiteDocumentoDaEntrega } from './departure'
import {
  CarregaEntregasCaixaPorEntregador,
  GrdRecebimentoEntregador,
  recarregaRecebimento,
  recebimentoAberto,
} from './receiving'
import { acerto } from './settlement'

/** The order that is being received, and those after it. */
let fila: PedidoAReceber[] = []

export const emRecebimentoAutomaticoPorentregador = (): boolean => recebimentoAberto() && fila.length > 0

export function ClickrecebePedidos(todos: boolean): void {
  if (verificaClick()) recebePedidos(todos)
}

export function recebePedidos(todos: boolean): void {
  const pedidos = todos ? acerto.jsonRecebimentoPorEntregador : GrdRecebimentoEntregador.chosen
  if (!ehPDV()) Toast('Função disponível somente no caixa!')
  else if (!pedidos.length) Toast(todos ? 'Nenhum pedido a receber' : 'Selecione um pedido')
  else {
    largaPedidoRecebido()
    fila = [...pedidos]
    proximo()
  }
}

/** Lets the sales screen below finish starting anew: that frees the screen when it is done. */
const breath = 50

function proximo(): void {
  goOn(() => fila[0] && defineValoresVariaveisEntregas(chaveDe(fila[0])), breath)
}

/** The order is in hand: its payment opens with what the customer paid in the end. */
export function continuaRecebimento(): void {
  state.jsonEntregasCaixa = acerto.correcoes.get(pedidoAtual()!.GUID) ?? state.jsonEntregasCaixa
  abreFechaTelaPagamento()
}

/** Payments that don't pay the order stay on the screen, for the cashier to put right. */
export function pagaAutomaticamente(): void {
  if (validaDadosPagamento()) iniciaPagamento(documentos.nenhum)
  else paraRecebimentoAutomatico()
}

export function paraRecebimentoAutomatico(): void {
  fila = []
}

export function retornaPosRecebimentoOK(): void {
  const received = fila.shift()
  acerto.jsonRecebimentoPorEntregador = acerto.jsonRecebimentoPorEntregador.filter(
    (pedido) => pedido !== received,
  )
  CarregaEntregasCaixaPorEntregador()
  if (fila.length) proximo()
  else {
    toastSuccess('Recebimento OK')
    recarregaRecebimento()
  }
}

/** Ends the run, and gives back the order that it stopped at. */
export function largaPedidoRecebido(): void {
  paraRecebimentoAutomatico()
  if (pedidoAtual()) cancelaOperacaoAtual()
}

/** The run was refused or given up: the screen shows what is still to be received. */
export function interrompeRecebimento(): void {
  if (!recebimentoAberto()) return
  largaPedidoRecebido()
  recarregaRecebimento()
}

/** Issues the documents that are missing: of the chosen orders, or else of all. */
export function wsEmitirDocFiscalEntregaEntregador(tipoDoc: number): void {
  if (!verificaClick()) return
  const { chosen, records } = GrdRecebimentoEntregador
  const missing = (chosen.length ? chosen : records).filter(({ IDNSUFiscal }) => IDNSUFiscal === null)
  const issue = ([pedido, ...others]: PedidoAReceber[]): void => {
    if (pedido) emiteDocumentoDaEntrega(pedido, tipoDoc, () => issue(others))
    else {
      toastSuccess('DOC emitido com sucesso!')
      recarregaRecebimento()
    }
  }
  if (missing.length) issue(missing)
  else Toast('Nenhum pedido sem documento fiscal')
}
