import { beforeEach, expect, test, vi } from 'vitest'
import { registerFunctions } from '../core/calls'
import { type Operador, replace } from '../core/downloaded/records'
import { replaceTerminalSettings, replaceVenueSettings } from '../core/downloaded/settings'
import * as link from '../core/server/link'
import * as download from '../terminal/download'
import * as operators from '../terminal/operators'
import * as toast from '../ui/toast'
import * as openCheck from './open-check'
import * as opening from './opening'
import { type CaixaAberto, defineCaixaAberto, JsonCaixaAberto } from './session'

registerFunctions([openCheck])
const asked = vi.spyOn(link, 'ChamaServicoAjax')
const answers = (server: object[]) =>
  asked.mockImplementation(async (_servico, _resposta, _Parametros, options) => {
    options?.onAnswer?.(JSON.stringify(server), {} as link.Call)
    return 'answered'
  })
const reread = vi.spyOn(download, 'recarregaCaixa').mockResolvedValue(true)
const opens = vi.spyOn(opening, 'chamaFormAbertura').mockReturnValue()
const told = vi.spyOn(toast, 'Toast').mockReturnValue()
vi.spyOn(operators, 'authorised').mockReturnValue(true)

const own = { ID: 7, GUID: 'abc', Troco: 50, Situacao: false } as CaixaAberto

beforeEach(() => {
  vi.clearAllMocks()
  replaceVenueSettings({ IDParceiro: 1 })
  replaceTerminalSettings({ PDV: 1, IDPDV: 1 })
  replace.jsonOperadores([{ ID: 5 } as Operador])
  defineCaixaAberto([own])
})

/** Whether a payment goes on. */
const check = (): Promise<boolean> =>
  openCheck.verificaCaixaAberto().then(
    () => true,
    () => false,
  )

test.each([
  ['the same session, whose change has grown', { ...own, GUID: 'ABC', Troco: 60 }, 0],
  ['another session', { ...own, ID: 8, GUID: 'other' }, 1],
  ['the same session, but not as the terminal knew it', { ...own, CaixaOK: false }, 1],
])('a payment goes on in what the server has: %s', async (_, server, rereads) => {
  answers([server])
  expect([await check(), reread.mock.calls.length]).toEqual([true, rereads])
  expect(JsonCaixaAberto).toMatchObject([{ ...server, GUID: server.GUID.toLowerCase() }])
})

test.each([
  ['closed', [{ ...own, Situacao: true }]],
  ['unknown to the server', []],
])('no payment goes on in a session that is %s: the next one must be opened', async (_, server) => {
  answers(server)
  expect([await check(), opens.mock.calls, JsonCaixaAberto]).toEqual([false, [[]], []])
  expect(told.mock.calls).toEqual([['O caixa foi fechado. Abra-o para continuar.']])
})

test('a payment that the server was silent about goes nowhere', async () => {
  asked.mockResolvedValue('silent')
  expect(await check()).toBe(false)
})

test('an order pad needs no session', async () => {
  defineCaixaAberto([])
  replaceTerminalSettings({ PDV: 0 })
  expect([await check(), asked.mock.calls]).toEqual([true, []])
})
