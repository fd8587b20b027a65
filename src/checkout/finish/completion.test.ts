import { expect, test, vi } from 'vitest'
import { stored } from '../../core/storage'
import { documentos } from '../../fiscal/kinds'
import { geraGuidPedido } from '../../sales/cart'
import { carrinhoEnviado } from '../../sales/sent-cart'
import { registrosDaVenda } from '../records/sale-records'
import { state } from '../state'
import { bill, cash, pay, preparePayment } from '../testing'
import { registraVenda } from './completion'
import type { VendaEnviada } from './order-number'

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
