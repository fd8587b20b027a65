import { expect, test, vi } from 'vitest'
import { jsonOperadores, jsonProdutos } from '../core/downloaded/records'
import * as link from '../core/server/link'
import { state } from '../sales/state'
import { carregaDadosCardapio, retornaDadosCardapio } from './download'
import { defineUsuarioLogado, indiceUsuarioLogado } from './operators'

test('who works and what is weighed stay the same when the lists come in another order', async () => {
  HTMLElement.prototype.showPopover ??= () => {}
  const replies: Record<string, object[]> = {
    RetornaProdutos: [{ ID: 1 }, { ID: 2 }],
    RetornaOperadores: [{ ID: 7 }, { ID: 8 }],
  }
  vi.spyOn(link, 'ChamaServicoAjax').mockImplementation(async (servico, _, __, options) => {
    retornaDadosCardapio(JSON.stringify(replies[servico] ?? []), options as link.Call<object>)
    return 'answered'
  })
  await carregaDadosCardapio()
  defineUsuarioLogado(1)
  state.indiceProdutoBalancaselecionado = 1
  for (const list of Object.values(replies)) list.reverse()
  await carregaDadosCardapio()
  expect(jsonOperadores[indiceUsuarioLogado]).toMatchObject({ ID: 8 })
  expect(jsonProdutos[state.indiceProdutoBalancaselecionado]).toMatchObject({ ID: 2 })
})
