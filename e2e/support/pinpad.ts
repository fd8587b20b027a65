// A remote pinpad, as its cash register knows it: a program that takes requests, and the acquirer's books behind it.
import { setTimeout as wait } from 'node:timers/promises'
import type { Requisicao } from '../../src/payments/pos/pinpad/reports'
import { outcomeUnknown, requestStates } from '../../src/payments/pos/pinpad/wire'
import { joinVenue } from '../../venue/server/peer'
import type { RunningVenue } from '../../venue/server/server'
import type { Standing } from './acquirers'

/** What it does with a request, beside approving it. */
export const manners = [
  'declines',
  'fails',
  'approves after all',
  'repeats',
  'dies',
  'takes long',
  'is cut off',
  'breaks off',
] as const
export type Manner = (typeof manners)[number] | ''

/** A pinpad of Vero goes to work under this number, where time runs so many times faster. Gives its books. */
export async function playsPinpad(
  venue: RunningVenue,
  terminal: number,
  mannerOf: () => Manner,
  speed = 1,
): Promise<() => Standing[]> {
  const { ask } = await joinVenue(venue, terminal)
  const charges: (Standing & { stands: boolean })[] = []

  function charge(Valor: number): object {
    const NSU = String(500_001 + charges.length)
    const charge = { NSU, Valor, stands: true, giveBack: () => Object.assign(charge, { stands: false }) }
    charges.push(charge)
    return { NSU, AUTORIZACAO: `A${NSU}`, BANDEIRA: 'VISA' }
  }
  function refund(NSU: string): object {
    const charge = charges.find((charge) => charge.NSU === NSU && charge.stands)
    charge?.giveBack()
    return charge ? { NSU } : { ERRO: 'Já estornada' }
  }

  async function run({ ID, Tipo, Valor, jsonFormaDePagamento }: Requisicao): Promise<void> {
    const report = (Status: number, StatusStr: string, jsonResult: object | string = '') =>
      ask('RetornaStatusPOS', { ID, Tipo, Status, StatusStr, jsonResult })
    const approve = () => (Tipo ? refund(JSON.parse(jsonFormaDePagamento).NSU) : charge(Valor))
    const { running, done, failed } = requestStates
    await report(running, 'Aguardando cartao')
    const manner = mannerOf()
    if (manner === 'declines')
      await report(Tipo ? failed : done, 'Nao autorizada', { ERRO: 'Nao autorizada' })
    else if (manner === 'fails') await report(failed, 'Tempo esgotado')
    else {
      const result = approve()
      if (manner === 'dies') return
      if (manner === 'approves after all') await report(failed, 'Tempo esgotado')
      // Longer than the server takes a silent pinpad for one that is at work.
      if (manner === 'takes long') await wait(40_000 / speed)
      if ('ERRO' in result) await report(failed, 'Ja estornada')
      else if (manner === 'breaks off') await report(failed, outcomeUnknown)
      else await report(done, 'Transacao Autorizada', manner === 'is cut off' ? '{"NS' : result)
      if (manner === 'repeats') await report(done, 'Transacao Autorizada', result)
    }
  }

  async function work(): Promise<void> {
    for (;;) {
      const [request] = JSON.parse(await ask('VerificaTemVendaPOSPinPad', { IDTerminal: terminal }))
      if (request) await run(request)
      await wait(2)
    }
  }
  // It ends with its venue.
  work().catch(() => {})
  return () => charges.filter(({ stands }) => stands)
}
