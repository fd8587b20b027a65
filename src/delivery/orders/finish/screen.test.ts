import { beforeAll, expect, test } from 'vitest'
import { prepareSales } from '../../../sales/testing'
import { responde } from '../../../ui/dialogs/testing'
import { showForm } from '../../../ui/form'
import { pedidoAtual, state } from '../../state'
import type { PedidoEntrega } from '../records'
import { tempoDeCostume } from '../start'
import { chamaTecladoTempoEntrega, frmFinalizaEntrega } from './screen'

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
