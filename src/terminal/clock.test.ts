import { expect, test, vi } from 'vitest'
import * as link from '../core/server/link'
import { ChamaVerificaDataHora } from './clock'

test('the clock is looked at once an hour, and again soon when the answer got lost', async () => {
  vi.useFakeTimers()
  const asked = vi.spyOn(link, 'ChamaServicoAjax').mockResolvedValue('answered')
  asked.mockImplementationOnce(async (_servico, _resposta, _Parametros, options) => {
    options?.onSilence?.('silent')
    return 'silent'
  })
  ChamaVerificaDataHora()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveBeenCalledTimes(2)
  ChamaVerificaDataHora()
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(asked).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
