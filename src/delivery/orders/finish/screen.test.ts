import { beforeAll, expect, test } from 'vitest'
import { balance, bill, card, cash, houseAccount } from '../../../checkout/testing'
import { adicionaPagamento } from '../../../sales/payments'
import { prepareSales } from '../../../sales/testing'
import { responde } from '../../../ui/dialogs/testing'
import { showForm } from '../../../ui/form'
import { pedidoAtual, state } from '../../state'
import type { PedidoEntrega } from '../records'
import { tempoDeCostume } from '../start'
import {
  carregaFinalizaEntregaPagamentosSelecionados,
  chamaTecladoTempoEntrega,
  frmFinalizaEntrega,
} from './screen'

beforeAll(prepareSales)

test('an order for later takes its own time, and a slow evening that of all', async () => {
  state.jsonEntregaSelecionada = [{ TempoEntrega: 40 } as PedidoEntrega]
  showForm(frmFinalizaEntrega)
  for (const [typed, which, usual] of [
    ['180', 'Só este', 40],
    ['60', 'Os próximos', 60],
  ] as const) {
    const asked = chamaTecladoTempoEntrega()
    await responde(typed, which)
    await asked
    expect([pedidoAtual()!.TempoEntrega, tempoDeCostume()]).toEqual([Number(typed), usual])
  }
})

test('of an order that is sent off, only what has arrived or is signed for is paid', () => {
  bill(100, 2)
  showForm(frmFinalizaEntrega)
  adicionaPagamento(cash, 50)
  adicionaPagamento(card, 10)
  adicionaPagamento(houseAccount, 10)
  adicionaPagamento(card, 30, { PagoOnLine: true })
  carregaFinalizaEntregaPagamentosSelecionados()
  expect(balance('lblFinalizaEntregaFalta')).toEqual(['Pago 40,00', 'A receber 60,00'])
})
