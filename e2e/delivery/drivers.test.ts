// Drivers leave with orders and come back with money, which gets into one drawer, once.
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { orders, payments } from '../../venue/books/cash'
import { progress } from '../../venue/books/deliveries'
import { placeOrder } from '../../venue/demo/deliveries'
import type { RunningVenue } from '../../venue/server/server'
import { boardRow, openBoard, opensOrder, startDelivering, types } from '../support/delivering'
import { answer, dialog, enter, free, press, saleIsOver, says, touch } from '../support/hands'
import { openVenue } from '../support/harness'
import { expectGoodLook } from '../support/look'
import { asked, startSelling } from '../support/selling'
import { run } from '../support/step'

let venue: RunningVenue
let page: Page
/** A pizza each, of 59,90 and the fee. */
let [first, second, third] = [0, 0, 0]
const zeca = 10

beforeAll(async () => {
  venue = await openVenue()
  const cash = (Valor?: number) =>
    placeOrder(venue.records, {
      IDCliente: 2,
      payment: { IDFormaPagamento: 1, Nome: 'Dinheiro', ...(Valor && { Valor }) },
    })
  ;[first, second, third] = [cash(100), cash(), placeOrder(venue.records, { IDCliente: 2 })]
  page = await startDelivering(venue)
})

const stateOf = (ID: number) => venue.records.find(progress, { ID })[0]!
const pick = (on: Page, name: RegExp) => press(dialog(on, 'Lista').getByRole('button', { name }).first())
async function leaves(): Promise<void> {
  await free(page)
  await page.keyboard.press('Escape')
  await asked(page, 'Telefone')
}
const receiving = (on: Page) => dialog(on, 'Recebimento por entregador')

test('at the till a driver leaves, is back, and a departure is taken back', async () => {
  await openBoard(page)
  await boardRow(page, first).click()
  await touch(page, 'Entregador')
  await enter(page, 'Entregador', '99')
  await says(page, 'Operador não encontrado')
  expect(stateOf(first).Entregador).toBeNull()
  await enter(page, 'Entregador', '60')
  await page.getByRole('button', { name: 'JÁ SAIU (1)' }).waitFor()
  for (const step of ['Cancelar', 'leaves', 'Retornar']) {
    await touch(page, 'Entregador')
    if (step === 'leaves') await enter(page, 'Entregador', '60')
    else await answer(page, 'O que deseja?', step)
    await page.getByRole('button', { name: `JÁ SAIU (${step === 'Cancelar' ? 0 : 1})` }).waitFor()
  }
  await expect.poll(() => stateOf(first)).toMatchObject({ Entregador: zeca, Retornou: 1 })
  await leaves()
})

test('at the exit terminal he takes his orders by himself, and none that has left', async () => {
  const exit = await startSelling({ venue, terminal: 7 })
  const colour = (name: string) => exit.locator(`#frmFundoPadrao.${name}`).waitFor()
  await exit.getByPlaceholder('Entregador').waitFor()
  await types(exit, '60')
  await says(exit, 'ZECA')
  for (const [ID, outcome] of [
    [second, 'done'],
    [first, 'refused'],
    [third, 'done'],
  ] as const) {
    await exit.getByPlaceholder('Pedido').waitFor()
    await types(exit, String(ID))
    await colour(outcome)
  }
  await expectGoodLook(exit, 'saida-entregador')
  expect([second, third].map((ID) => stateOf(ID).Entregador)).toEqual([zeca, zeca])
  await exit.close()
})

async function settles(on: Page): Promise<void> {
  await asked(on, 'Telefone')
  await run(on, 'clickChamaRecebimentoentregador')
  await answer(on, 'Selecionar por?', 'Entregador')
  await pick(on, /ZECA/i)
  await receiving(on).getByText('A receber (3)').waitFor()
}

test('two cashiers receive him at once and an answer is lost: each order is paid once, as corrected', async () => {
  const other = await startDelivering(venue, 2)
  await Promise.all([settles(page), settles(other)])
  await receiving(page)
    .locator('[tabulator-field="IDPedido"]')
    .getByText(String(second), { exact: true })
    .click()
  await touch(page, 'Pagamento')
  await pick(page, /Cartão de crédito/)
  await enter(page, 'Cartão de crédito', '')
  await receiving(page)
    .getByRole('button', { name: /Excluir Cartão/ })
    .waitFor()
  await expectGoodLook(page, 'recebimento-entregador')

  await page
    .context()
    .route(/\/receberEntrega/, (route) => route.fetch().then(() => route.abort()), { times: 1 })
  await touch(page, 'Receber Todos')
  await expect.poll(() => stateOf(first).Recebida).toBe(1)
  await touch(other, 'Receber Todos')
  await answer(other, /já foi recebido/)
  await says(page, 'Recebimento OK')
  await receiving(page).getByText('A receber (0)').waitFor()

  const money = () =>
    venue.records
      .find(payments)
      .map(({ IDPedido, IDFormaPagamento, Valor }) => [IDPedido, IDFormaPagamento, Number(Valor)])
  await expect.poll(money, { timeout: 20_000 }).toEqual([
    [first, 1, 65.9],
    [second, 3, 65.9],
    [third, 99, 65.9],
  ])
  expect(venue.records.find(orders)).toHaveLength(3)
  await other.close()
  await leaves()
})

test('the report says who delivered what', async () => {
  await run(page, 'clickChamaRelatorios')
  await pick(page, /Mapa Entregadores/)
  await page.locator('#GrdDataCaixaRelatorioEntregadores .tabulator-row').first().click()
  await page.locator('#GrdEntregadoresRelatorioEntregadores').getByText('ZECA').click()
  await says(page, 'Entregas: 3')
  await says(page, '197,70')
  await expectGoodLook(page, 'relatorio-entregadores')
  await touch(page, 'Imprimir Selecionado')
  await says(page, 'Impressão OK!')
  await leaves()
})

test('a pick-up is called once and paid at the till', async () => {
  const ID = placeOrder(venue.records, {
    IDCliente: 6,
    pickUp: true,
    payment: { IDFormaPagamento: 1, Nome: 'Dinheiro' },
  })
  await openBoard(page)
  await boardRow(page, ID).click()
  await touch(page, 'Chamar', 'Já chamou')
  await answer(page, /Já foi chamado/)
  await leaves()
  await opensOrder(page, ID)
  await touch(page, 'Enviar')
  await answer(page, 'Selecione a opção', 'Receber')
  await dialog(page, 'Pagamento').getByText(`Entrega ${ID}`).waitFor()
  await expectGoodLook(page, 'entrega-pagamento')
  await touch(page, /Finalizar/)
  await saleIsOver(page)
  await expect
    .poll(() => venue.records.find(payments, { IDPedido: ID }))
    .toMatchObject([{ IDFormaPagamento: 1 }])
})
