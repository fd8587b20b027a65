// @vitest-environment node
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { records } from '../store'
import { joinVenue, type Peer, query, startPeer } from './peer'
import type { RunningVenue } from './server'

let venue: RunningVenue
let peer: Peer
beforeAll(async () => {
  ;({ venue, ...peer } = await startPeer())
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterAll(() => venue.stop())
beforeEach(() => venue.switches.clear())

const fetchScript = async (
  fields: Record<string, string | number>,
  signal?: AbortSignal,
): Promise<string> => {
  const call = { user: 'KIVWEB', key: 'qzlrop@kavit', callback: 'reply', callBackEX: 'callBackEX' }
  const address = query({ ...call, GuidTerminal: peer.GuidTerminal, ...fields })
  return (await fetch(`http://127.0.0.1:${venue.port + 2}/?${address}`, { signal })).text()
}

test('a text reaches the reply function unharmed, and cannot leave the script', async () => {
  const text = `"Ávila" 'x' \\ \n\r\u2028\u2029</script><!-- ${'$'}{1}`
  venue.switches.next('RetornaIDGET', { refuse: text })
  const script = await fetchScript({ Function: 'RetornaIDGET' })
  let received = ''
  new Function('callBackEX', script)((value: string) => {
    received = value
  })
  expect(received).toBe(text)
  expect(script).not.toMatch(/[<\u2028\u2029]/)
})

test.each([
  ['a wrong key', { key: 'x' }, /Usuário ou chave/],
  ['a device that was never registered', { GuidTerminal: 'x' }, /Terminal não habilitado/],
  ['an unknown service', { Function: 'toString' }, /Serviço desconhecido: toString/],
  ['a field that cannot be read', { Function: 'RetornaSituacaoGet', IDPost: 'abc' }, /IDPost deve ser num/],
])('%s is refused through callBackEX', async (_name, fields, message) => {
  const script = await fetchScript({ Function: 'RetornaIDGET', ...fields })
  expect(script).toMatch(/^callBackEX\(/)
  expect(script).toMatch(message)
})

test('a reply calls nothing but a plain function name', async () => {
  expect(await fetchScript({ Function: 'RetornaIDGET', callback: 'alert(1);x' })).toBe('')
})

const situation = async (IDPost: string) => JSON.parse(await peer.ask('RetornaSituacaoGet', { IDPost }))

test('long requests answer under their ids, several at once, and do their work once', async () => {
  const ids = [await peer.ask('RetornaIDGET'), await peer.ask('RetornaIDGET')]
  // A stranger's post under the same id.
  await peer.post('habilitaTerminal', { IDPost: ids[0]!, GuidTerminal: 'x' })
  expect(await situation(ids[0]!)).toMatchObject([{ StatusOK: false, Exeption: false }])
  await peer.post('RetornaIDGET', { IDPost: ids[0]!, Obs: 'x'.repeat(20_000) })
  await peer.post('NaoExiste', { IDPost: ids[1]! })
  const [answered] = await situation(ids[0]!)
  expect(answered).toMatchObject({ StatusOK: true, Resposta: expect.stringMatching(/^\d+$/) })
  expect(await situation(ids[1]!)).toMatchObject([{ StatusOK: false, Exeption: true }])
  // The same body once more, as a browser may send it when a connection breaks.
  await peer.post('RetornaIDGET', { IDPost: ids[0]! })
  expect(await situation(ids[0]!)).toEqual([answered])
  expect(await peer.ask('RetornaSituacaoGetNumeroPedido', { IDPost: ids[0]! })).toBe(answered.Resposta)
})

test('the switches make one service fail for the calls asked for, and tell what came', async () => {
  const { switches } = venue
  switches.next('RetornaIDGET', 'twice')
  switches.next('RetornaIDGET', 'break')
  expect(await fetchScript({ Function: 'RetornaIDGET', n: 1 })).toMatch(/^reply\("\d+"\);reply\("\d+"\);$/)
  expect(await fetchScript({ Function: 'RetornaIDGET', n: 2 })).toMatch(/^outraFuncao\(/)
  expect(await fetchScript({ Function: 'RetornaIDGET', n: 3 })).toMatch(/^reply\("\d+"\);$/)
  expect(switches.calls('RetornaIDGET').map((call) => call.n)).toEqual(['1', '2', '3'])

  const numbers = [Number(await peer.ask('RetornaIDGET'))]
  for (const fault of ['drop', 'lose'] as const) {
    switches.clear()
    switches.next('RetornaIDGET', fault)
    const waiting = new AbortController()
    const silent = fetchScript({ Function: 'RetornaIDGET' }, waiting.signal)
    await vi.waitFor(() => expect(switches.received).toHaveLength(1))
    waiting.abort()
    await expect(silent).rejects.toThrow()
    numbers.push(Number(await peer.ask('RetornaIDGET')))
  }
  // Only the lost answer had taken a number.
  const [first] = numbers
  expect(numbers).toEqual([first, first! + 1, first! + 3])
})

test('a terminal number belongs to the device registered last', async () => {
  const first = await joinVenue(venue, 7)
  const second = await joinVenue(venue, 7)
  await expect(first.ask('RetornaIDGET')).rejects.toThrow('Terminal não habilitado')
  expect(Number(await second.ask('RetornaIDGET'))).toBeGreaterThan(0)

  const guess = () => peer.ask('habilitaTerminal', { terminal: 7, codigo: 10, senha: 1 })
  expect(await guess()).toMatch(/^ERRO;Código ou senha/)
  const answers = []
  for (let tries = 0; tries < 30; tries++) answers.push(await guess())
  expect(answers).toContainEqual(expect.stringMatching(/^ERRO;Muitas tentativas/))
})

test('records keep their order and their place, and a failed work leaves nothing', () => {
  const things = records('coisas', (thing: { n: number; on: boolean }) => thing.n, { by: ['on'] })
  const store = venue.records
  expect(() =>
    store.together(() => {
      store.put(things, { n: 1, on: true })
      throw new Error('no')
    }),
  ).toThrow('no')
  store.put(things, { n: 3, on: true }, { n: 2, on: true }, { n: 1, on: false })
  store.put(things, { n: 3, on: false })
  expect(store.find(things).map((thing) => thing.n)).toEqual([3, 2, 1])
  expect(store.find(things, { on: false }).map((thing) => thing.n)).toEqual([3, 1])
})
