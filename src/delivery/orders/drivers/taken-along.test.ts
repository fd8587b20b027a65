import { beforeAll, expect, test, vi } from 'vitest'
import { type FormaDePagamento, replace } from '../../../core/downloaded/records'
import { replaceVenueSettings } from '../../../core/downloaded/settings'
import { NoReply } from '../../../core/server/reply-frame'
import * as transport from '../../../core/server/transport'
import { boxed, prepareSales, said } from '../../../sales/testing'
import { flowsGoOn, responde } from '../../../ui/dialogs/testing'
import type { DadosEntrega } from '../records'
import { perguntaOQueLevou } from './taken-along'

beforeAll(prepareSales)

test('whoever has taken a driver’s change back hears when the venue hasn’t noted it', async () => {
  localStorage.setItem('server', 'venue')
  replaceVenueSettings({ IDParceiro: 1 })
  replace.jsonFormasDePagamento([{ ID: 1, Tipo: 1 } as FormaDePagamento])
  const asked: string[] = []
  vi.spyOn(transport, 'get').mockImplementation(async (address, [name]) => {
    asked.push(/Function=(\w+)/.exec(address)![1]!)
    if (asked.at(-1) === 'AcertarEntregador') throw new NoReply('unreachable')
    return { name: name!, text: JSON.stringify([{ IDFormaPagamento: 1, Valor: 100 }]) }
  })
  const pedido = { IDPedido: 8, GUIDPedido: 'a', Entregador: 10, EntregadorNome: 'ZECA' } as DadosEntrega
  const done = perguntaOQueLevou(pedido, 65.9)
  await responde('Sim')
  await done
  await flowsGoOn()
  expect(asked).toContain('AcertarEntregador')
  expect(said() ?? boxed()).toBeDefined()
})
