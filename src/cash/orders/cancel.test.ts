import { beforeEach, expect, test } from 'vitest'
import { preparePayment, told } from '../../checkout/testing'
import type { Call } from '../../core/server/link'
import { readAll } from '../../core/shape'
import { aplicacoes, estornos } from '../../payments/kinds'
import { control, showForm } from '../../ui/form'
import { retornachamaWsCancelamentoDeCupom } from './cancel'
import { frmVisualizaCupons } from './screen'
import { type Cupom, CupomEmAberto, cupons, type PagamentoEmAberto } from './state'

preparePayment()
beforeEach(() => void told())

const order = { ID: 7, GUID: 'g' }
const card = { IDTipoAplicacao: aplicacoes.stone, jsonResultElginPay: '{}' }
const pix = { IDTipoAplicacao: aplicacoes.mercadoPago, jsonResult: '{}', AplicacaoOK: true }

test.each<[string, Partial<PagamentoEmAberto>, string]>([
  ['in cash', {}, 'Cancelamento efetuado com sucesso'],
  [
    'by a card that has its money back',
    { ...card, TEFCancelado: estornos.feito },
    'Cancelamento efetuado com sucesso',
  ],
  ['by card', card, 'Pedido cancelado. Falta estornar o cartão'],
  ['by Pix', pix, 'Pedido cancelado. Falta estornar o Pix'],
])('an order that was paid %s is cancelled', (_, paid, message) => {
  cupons.jsonCuponsEmAberto = readAll(CupomEmAberto, JSON.stringify([{ ...order, Cancelado: true }]))
  cupons.jsonPagamentosEmAberto = [
    { ID: 1, GUID: 'p', IDPedido: 7, GUIDPedido: 'g', Nome: 'X', Valor: 10, TipoFormaPagamento: 3, ...paid },
  ]
  showForm(frmVisualizaCupons)
  retornachamaWsCancelamentoDeCupom('1', { context: order } as Call<Cupom>)
  expect(told()).toContain(message)
  // Its payments are in sight while there is something to do with them.
  const shown = control('lblPagamentosVisualizaCupons').textContent
  expect(shown.includes('Falta estornar')).toBe(message.includes('Falta'))
})
