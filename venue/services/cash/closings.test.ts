// @vitest-environment node
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { cashSessions, openSession } from '../../books/cash'
import { paymentForms } from '../../demo/payment-forms'
import { type Peer, startPeer } from '../../server/peer'
import type { RunningVenue } from '../../server/server'

let venue: RunningVenue
let peer: Peer
beforeAll(async () => {
  ;({ venue, ...peer } = await startPeer())
  const opening = { IDCaixa: 1, Troco: 0, Periodo: '3', Operador: 1, OperadorNome: '' }
  openSession(venue.records, 'noite', opening)
})
afterAll(() => venue.stop())

const number = async (GUID: string) =>
  JSON.parse(await peer.ask('retornaNumeroPedido', { GUID, IDCaixa: 1, IDTerminal: 2, telaVenda: 1 }))
const closes = () =>
  peer.ask('FecharCaixaNew', { JsonAbertura: [{ GUID: 'noite', Saldo: 0 }], jsonBordeiro: [] })

test('a cash waits for what was sold in it, is closed without a till that is off, and numbers no sale after that', async () => {
  const { ID } = await number('vendida')
  expect(await closes()).toBe(`Erro;O pedido ${ID} do terminal 2 está chegando. Feche de novo em instantes.`)
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 61_000)
  expect(await closes()).toMatch(new RegExp(`^OK;.*Sem registro: pedido ${ID}, terminal 2`, 's'))
  expect(venue.records.get(cashSessions, 'noite')).toMatchObject({ Situacao: true })

  expect(await number('outra')).toMatchObject({ ID: 0, msg: 'O caixa foi fechado. Abra-o para continuar.' })
  // One that was numbered before keeps its number, and its records still arrive.
  expect(await number('vendida')).toMatchObject({ ID })
  const ofNight = { GUIDAbertura: 'noite' }
  await peer.ask('InserirPedidos', { jsonPedido: [{ ...ofNight, GUID: 'vendida', ID }] })
  const [cash] = venue.records.find(paymentForms)
  const paid = { GUID: 'paga', GUIDPedido: 'vendida', IDFormaPagamento: cash!.ID, Valor: 8 }
  await peer.ask('InserirCaixas', { jsonCaixa: [{ ...ofNight, ...paid }] })
  const taken = { GUID: 'sangria', IDFormaPagamento: cash!.ID, Valor: 5, ValorTroco: 0, Motivo: 'Gelo' }
  await peer.ask('InserirSangrias2', { jsonSangria: [{ ...ofNight, ...taken }] })
  expect(await peer.ask('cancelaSangria2', { GUID: 'sangria' })).toBe('0')
  const again = await peer.ask('reimprimiFechamentoSelecionadoNew', { JsonAbertura: [{ GUID: 'noite' }] })
  expect(again).toMatch(new RegExp(`Chegaram após o fechamento: pedido ${ID},.*sangria Gelo`, 's'))
  expect(again).not.toContain('Sem registro')
})
