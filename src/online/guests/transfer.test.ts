import { beforeEach, expect, test, vi } from 'vitest'
import * as link from '../../core/server/link'
import { atTable, boxed, counter, prepareSales, said } from '../../sales/testing'
import { state as tables } from '../../tables/state'
import { fechaTecladoModal } from '../../ui/dialogs/keypad'
import type { ClienteZavimo } from './list'
import {
  ChamaTransferirZavimoFinal,
  perguntaMesaDestinoZavimo,
  respondePerguntaTrasnferirZavimo,
} from './transfer'

prepareSales()

beforeEach(() => {
  counter([])
  atTable(0)
})

test.each<[string, string | undefined, string?]>([
  ['9', 'Transferir todos da Mesa (7) para a Mesa (9)?'],
  ['-3', undefined, 'Mesa destino inválida!'],
  ['abc', undefined, 'Mesa destino inválida!'],
  ['1'.repeat(16), undefined, 'Mesa destino inválida! (Permitido máximo 15 caracteres)'],
])(
  'after the items of table 7 went to "%s", all of its guests may follow',
  (destination, question, refusal) => {
    // One guest was moved alone before.
    perguntaMesaDestinoZavimo({ ID: 1, Nome: 'Ana' } as ClienteZavimo)
    fechaTecladoModal()
    Object.assign(tables, { MesaOrigemSelecionada: '7', MesaDestinoSelecionada: destination })
    ChamaTransferirZavimoFinal()
    expect([boxed(), said()]).toEqual([question, refusal])
  },
)

test('guests whose transfer got no answer may be transferred again', () => {
  vi.spyOn(link, 'ChamaServicoAjax').mockImplementation(async (_service, _reply, _parameters, options) => {
    options?.onSilence?.('silent')
    return 'silent'
  })
  respondePerguntaTrasnferirZavimo('Sim')
  expect(boxed()).toBe('O servidor não respondeu. Transferir os pedidos online de novo?Todos → Mesa 9')
})
