import { expect, test, vi } from 'vitest'
import { jsonOperadores } from '../../core/downloaded/records'
import type { Duvida } from '../../core/records/kinds'
import { lists } from '../../core/records/store'
import * as doubt from '../../core/server/doubt'
import { stored } from '../../core/storage'
import { documentos } from '../../fiscal/kinds'
import { geraGuidPedido } from '../../sales/cart'
import { iniciajsonPagamentosSelecionados } from '../../sales/payments'
import { carrinhoEnviado } from '../../sales/sent-cart'
import { registrosDaVenda } from '../records/sale-records'
import { state } from '../state'
import { bill, cash, pay, preparePayment } from '../testing'
import { registraVenda } from './completion'
import { chamaWsretornaNumeroPedidoFinal, type VendaEnviada } from './order-number'

vi.mock('../../core/records/device')
preparePayment()

test('a sale that is found late takes back no number of a handwritten note', async () => {
  vi.useFakeTimers()
  bill(10)
  state.tipoDocPagamentoSelecionado = documentos.MEI
  const sell = (): VendaEnviada => {
    vi.advanceTimersByTime(60_000)
    geraGuidPedido()
    pay(cash, 10)
    return { registros: registrosDaVenda(), carrinho: carrinhoEnviado(), Itens: [] }
  }
  const record = async (venda: VendaEnviada, NumeroBNF: string, ID: number) => {
    const nota = { NumeroBNF, SerieBNF: 'D', SubSerieBNF: '1' }
    await registraVenda(venda, nota, { ID, IDAleatorio: 1, Comprovante: '' }, false)
    return stored('NumeroBNF')
  }
  const [unanswered, next] = [sell(), sell()]
  expect(await record(next, '11', 1)).toBe('11')
  expect(await record(unanswered, '10', 2)).toBe('11')
  // A new block begins anew.
  expect(await record(sell(), '1', 3)).toBe('1')
  vi.useRealTimers()
})

test.each([
  ['typed again after it got no answer, is the same one', 10, true],
  ['of another guest, for the same attendant, is one more', 5, false],
])('a tip, %s', async (_, Valor, isSame) => {
  const asked = vi.spyOn(doubt, 'askSurely').mockResolvedValue(false)
  const tips = async (amount: number) => {
    bill(0)
    Object.assign(state, { emRepique: true, atendenteRepique: jsonOperadores[0] })
    iniciajsonPagamentosSelecionados()
    geraGuidPedido()
    pay(cash, amount)
    await chamaWsretornaNumeroPedidoFinal()
    return asked.mock.lastCall![1]
  }
  const unanswered = await tips(10)
  lists.jsonDuvidas.push({ ...unanswered, Tipo: 'venda' } as Duvida)
  expect((await tips(Valor)).GUID === unanswered.GUID).toBe(isSame)
  lists.jsonDuvidas.length = 0
  asked.mockRestore()
})
