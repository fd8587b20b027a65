import { expect, test, vi } from 'vitest'
import { verificaVendasOffLine } from '../cash/open-check'
import { replace } from '../core/downloaded/records'
import { replaceVenueSettings } from '../core/downloaded/settings'
import * as device from '../core/records/device'
import { retornasubirImpressos } from '../core/records/replies'
import { lists } from '../core/records/store'
import type { Uploaded } from '../core/records/upload'
import * as link from '../core/server/link'
import * as toast from '../ui/toast'
import { ChamaPrintSuprimentoImpressoraCaixa } from './cash-desk'

test('a print job that the server refuses waits, and holds nothing else up', async () => {
  vi.useFakeTimers()
  vi.spyOn(device, 'writeEntries').mockResolvedValue()
  const told = vi.spyOn(toast, 'toastFailure').mockReturnValue()
  const asked = vi.spyOn(link, 'ChamaServicoAjax').mockResolvedValue('answered')
  replaceVenueSettings({ ID: 1, IDParceiro: 1 })
  replace.jsonImpressorasCaixa([
    { ID: 5, Nome: 'Caixa', Caixa: 1, Boqueta: 0, Entrega: 0, LinhasAntesCorte: 3 },
  ])

  ChamaPrintSuprimentoImpressoraCaixa('<n>Troco</n>|qbr|')
  await vi.advanceTimersByTimeAsync(20)
  expect(verificaVendasOffLine()).toBe(true)
  const call = asked.mock.lastCall![3] as link.Call<Uploaded>
  retornasubirImpressos('Local de impressão não encontrado', call)
  expect(told).toHaveBeenLastCalledWith('Impressão 1: Local de impressão não encontrado')
  expect(verificaVendasOffLine()).toBe(false)
  expect(lists.jsonImpressos).toHaveLength(1)
})
