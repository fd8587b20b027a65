// A cash register, and the card terminal that lies on its counter as a remote pinpad.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { requests } from '../../venue/books/pinpad'
import { managerAllows } from '../support/accounts'
import {
  answers,
  charges,
  customer,
  listed,
  openCardTerminal,
  openCash,
  opensPayment,
  papers,
  recorded,
  statement,
} from '../support/card-terminal'
import { cashier, openDevice, openVenue, registered } from '../support/harness'
import { cardTerminal, expectGoodLook } from '../support/look'
import { presses } from '../support/ordering'
import { hurry } from '../support/records'
import { identify, logIn } from '../support/selling'

/** A sale that waits for its payment at the register, and a pinpad that waits for a card. */
async function counter(modelo = 'stone', model = 5) {
  const venue = await openVenue()
  const pinpad = await openCardTerminal(venue, { modelo, model, terminal: 6 })
  openCash(venue, 62)
  const { page: till, context } = await openDevice(venue, cashier, registered(venue, 62), 'imagens/icon.svg')
  await context.addInitScript(hurry, 3)
  await till.goto(venue.url)
  await logIn(till)
  await opensPayment(till)
  await pinpad.app.getByText('Aguardando Transação').waitFor()
  return { venue, till, ...pinpad }
}
type Counter = Awaited<ReturnType<typeof counter>>

const shows = (till: Page, text: string) =>
  till.getByRole('dialog', { name: 'Cartão' }).getByText(text).waitFor()

async function readsFailure(till: Page, text: string): Promise<void> {
  await shows(till, text)
  await presses(till, '1 - OK')
}

const notKnown = 'Não se sabe se esta cobrança foi feita'

test.each([
  ['stone', 5, 'Stone'],
  ['vero', 18, 'Vero'],
  ['banese', 29, 'Banese'],
])('%s takes a payment for the register, and gives it back', async (modelo, model, name) => {
  const { venue, till, page, errors } = await counter(modelo, model)
  await charges(till, `${name} crédito`)
  if (name === 'Stone') await shows(till, 'Aguardando cartao')
  await customer(page, 'Senha errada')
  // Stone judges by itself; the others leave that to the register.
  if (name === 'Stone') await readsFailure(till, 'Senha invalida')
  else await answers(till, 'Senha invalida')

  await charges(till, `${name} crédito`, '19,99')
  if (name === 'Vero') await page.getByText('Pagar R$ 19,99 (Crédito, A vista)').waitFor()
  await customer(page, 'Aprovar')
  await till.getByText('NSU: 100001').waitFor()
  await expect.poll(() => papers(page)).toContainEqual(expect.stringMatching(/VIA CLIENTE.*19,99/))
  await presses(till, 'Excluir Visa crédito 19,99')
  await answers(till, 'Tem certeza que deseja excluir?', 'Sim')
  await customer(page, 'Aprovar')
  await answers(till, 'Cancelamento efetuado com sucesso!')

  await charges(till, `${name} débito`)
  await customer(page, 'Aprovar')
  await till.getByText('NSU: 100002').waitFor()
  await presses(till, 'Finalizar')
  await expect.poll(() => recorded(venue)).toHaveLength(1)
  expect(await statement(page)).toEqual(['100001 19,99 Estornada', ...recorded(venue)])
  expect(errors).toEqual([])
  await Promise.all([till.close(), page.close()])
})

const asksCard = (page: Page) => page.getByRole('button', { name: 'Aprovar' }).waitFor()
const offline = (page: Page, down = true) => page.context().setOffline(down)

const mishaps: [mishap: string, charged: boolean, happens: (counter: Counter) => Promise<void>][] = [
  [
    'the pinpad is off',
    false,
    async ({ till, page }) => {
      await offline(page)
      await charges(till, 'Stone crédito')
      await readsFailure(till, 'Falha na comunicacao com o terminal POS')
      await offline(page, false)
    },
  ],
  [
    'the request is lost on its way to the pinpad',
    false,
    async ({ venue, till, page }) => {
      await offline(page)
      await charges(till, 'Stone crédito')
      await shows(till, 'realizada com sucesso')
      venue.switches.next('VerificaTemVendaPOSPinPad', 'break')
      await offline(page, false)
      await readsFailure(till, 'Falha na comunicação com o terminal POS')
    },
  ],
  [
    'the pinpad is cut off while the card is charged',
    true,
    async ({ till, page, app }) => {
      await charges(till, 'Stone crédito')
      await asksCard(page)
      await offline(page)
      await customer(page, 'Aprovar')
      await app.getByText('Enviando retorno').waitFor()
      await offline(page, false)
      await page.reload()
    },
  ],
  [
    'the pinpad restarts with the card in its reader',
    false,
    async ({ till, page }) => {
      await charges(till, 'Stone crédito')
      await asksCard(page)
      await page.reload()
      await readsFailure(till, 'Resultado desconhecido')
      await answers(till, notKnown)
    },
  ],
  [
    'the register is cut off while the card is charged',
    true,
    async ({ till, page }) => {
      await charges(till, 'Stone crédito')
      await shows(till, 'Aguardando cartao')
      await offline(till)
      await customer(page, 'Aprovar')
      await readsFailure(till, 'Erro de comunicação com o Client Plavio!')
      await answers(till, notKnown)
      await offline(till, false)
    },
  ],
  [
    'the register learns late that its request was taken',
    true,
    async ({ venue, till, page }) => {
      venue.switches.next('InserirRequisicao', { delay: 6000 })
      await charges(till, 'Stone crédito')
      await readsFailure(till, 'Erro de comunicação com o Client Plavio!')
      await answers(till, notKnown)
      await customer(page, 'Aprovar')
    },
  ],
  [
    'the register restarts while the card is charged',
    true,
    async ({ till, page }) => {
      await charges(till, 'Stone crédito')
      await shows(till, 'Aguardando cartao')
      await till.reload()
      await customer(page, 'Aprovar')
      await identify(till)
      await answers(till, 'Um pagamento aprovado ficou sem venda')
      await opensPayment(till)
      await answers(till, 'Usar nesta conta?', 'Usar')
    },
  ],
]

test.each(mishaps)('%s: the register lists what was charged, once', async (_, charged, happens) => {
  const place = await counter()
  const { venue, till, page, app } = place
  await happens(place)
  // The pinpad is back, and has asked for work since.
  const polls = () => venue.switches.calls('VerificaTemVendaPOSPinPad').length
  const before = polls()
  await expect.poll(polls, { timeout: 20000 }).toBeGreaterThan(before + 1)
  await app.getByText('Aguardando Transação').waitFor()
  await expect.poll(() => listed(till)).toEqual(charged ? [expect.stringContaining('NSU: 100001')] : [])
  expect(await statement(page)).toHaveLength(Number(charged))
  expect(venue.records.find(requests)).toHaveLength(1)
  await Promise.all([till.close(), page.close()])
})

test('a refund whose end the register missed is not asked for again', async () => {
  const { venue, till, page } = await counter()
  await charges(till, 'Stone crédito', '10')
  await customer(page, 'Aprovar')
  async function removes(): Promise<void> {
    await presses(till, 'Excluir Visa crédito 10,00')
    await answers(till, 'Tem certeza que deseja excluir?', 'Sim')
  }
  await removes()
  await shows(till, 'Consultando')
  await till.reload()
  await customer(page, 'Aprovar')
  await identify(till)
  await answers(till, 'Um pagamento aprovado ficou sem venda')
  await opensPayment(till)
  await answers(till, 'Usar nesta conta?', 'Usar')
  await removes()
  await answers(till, 'Cancelamento efetuado com sucesso!')
  expect(await statement(page)).toEqual(['100001 10,00 Estornada'])
  expect(venue.switches.calls('InserirRequisicao')).toHaveLength(2)
})

test('a pinpad tells a failing server on its own line, and only an operator leaves it', async () => {
  const venue = await openVenue()
  const { page } = await openDevice(venue, cardTerminal, registered(venue, 6))
  await page.getByText('Aguardando Transação').waitFor()
  await expectGoodLook(page, 'pinpad')
  venue.switches.next('VerificaTemVendaPOSPinPad', { refuse: 'Banco fora do ar' }, 2)
  await page.locator('#lblStatusPOSPinPad.failed').getByText('Banco fora do ar').waitFor()
  await page.getByRole('button', { name: 'Toque duas vezes para sair' }).dblclick()
  await managerAllows(page)
  await page.getByRole('button', { name: 'fechar KivPDV' }).waitFor()
  await presses(page, 'Vendas')
  await page.getByText('Aguardando Transação').waitFor()
})
