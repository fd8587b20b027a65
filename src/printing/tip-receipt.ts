// The receipt of a tip that was paid by itself. Only a device's own printer prints it.
import { formataDataHora } from '../core/dates'
import { jsonOperadores } from '../core/downloaded/records'
import { jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import { formataValor, sumOf } from '../core/money'
import type { Caixa, Pedido } from '../core/records/kinds'
import { configImpressoraLocal } from '../device/own-printer'
import { fli, fliRisco, formataTextoFixo } from './markup'
import { imprimeVias, linhasPagamentos, valorEntregue } from './payment-lines'

export function imprimeComprovateRepiqueLocal(pedido: Pedido, pagamentos: Caixa[]): void {
  if (configImpressoraLocal() <= 0 || !pedido.Repique) return
  const atendente = jsonOperadores.find(({ ID }) => ID === pedido.IDAtendente)
  const total = sumOf(pagamentos, valorEntregue)
  imprimeVias(
    [
      fliRisco('='),
      fli(formataTextoFixo(jsonConfiguracoesTerminal.NomeFantasia)),
      fliRisco('='),
      fli(formataTextoFixo('COMPROVANTE REPIQUE', 20), true),
      fliRisco('='),
      fli(`Operador  : ${pedido.OperadorNome}`),
      fli(`Data      : ${formataDataHora(pedido.Data).replace(/:\d+$/, '')}`),
      fli(`Pedido    : ${pedido.ID}`),
      fli(`Atendente : ${atendente?.Nome ?? pedido.IDAtendente}`),
      fliRisco('-'),
      linhasPagamentos(pagamentos),
      fli(`TOTAL: ${formataTextoFixo(formataValor(total), 13, 3)}`, true),
      fliRisco('='),
    ].join(''),
  )
}
