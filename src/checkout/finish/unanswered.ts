// Sales that were sent for their number and left without an answer: the cashier went on to something else, or the page
// was closed. The server may have numbered them, and then they count. The terminal finds out, and tells the cashier.
import { formataValor } from '../../core/money'
import type { VendaEnviada } from '../../core/records/kinds'
import { lists, sent, waitingIn } from '../../core/records/store'
import { modes } from '../../sales/modes'
import { isShown } from '../../ui/form'
import { chamaMsgDaz } from '../../ui/message'
import { Toast } from '../../ui/toast'
import { registraVenda } from './completion'
import { type Answer, type Numero, pedeNumero, procuraNumero, tempoNumero } from './order-number'

/** The terminal knows what became of these. */
export function esqueceVendas(known: (venda: VendaEnviada) => boolean): void {
  for (const entry of [...waitingIn('jsonVendasEnviadas')]) if (known(entry.record)) sent(entry)
}

/** What the cashier knows a sale by. */
function nomeDe({ registros: { jsonPedido, jsonCaixa } }: VendaEnviada): string {
  const [{ telaVenda, Mesa }] = jsonPedido
  const place = [modes[Number(telaVenda) - 1]?.name, Mesa > 0 && Mesa].filter(Boolean).join(' ')
  return `${place}, R$ ${formataValor(jsonCaixa.reduce((sum, { Valor }) => sum + Number(Valor), 0))}`
}

const pause = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))

/** The sales whose answers are being looked for, by GUID. */
const following = new Set<string>()

/** The screen is free: whatever still has no answer was left. */
export function procuraVendasDeixadas(): void {
  for (const { GUID } of [...lists.jsonVendasEnviadas]) if (!following.has(GUID)) segue(GUID)
}

/** Asks until the server says what became of a sale, or has had its time for it. */
async function segue(GUID: string): Promise<void> {
  const isThis = (record: { GUID: string }) => record.GUID === GUID
  // The page was closed between recording the sale and tidying up.
  if (lists.jsonPedido.some(isThis)) return esqueceVendas(isThis)
  following.add(GUID)
  const requests = lists.jsonVendasEnviadas.filter(isThis)
  const last = requests.at(-1)!
  let answer = await answerTo(requests)
  if (!answer) Toast(`Uma venda ainda espera a resposta do servidor: ${nomeDe(last)}`)
  while (answer === undefined || (answer === '' && Date.now() < last.Hora + tempoNumero)) {
    await pause(5000)
    answer = await answerTo(requests)
  }
  // A question that is being asked comes first.
  while (isShown({ id: 'frmMensagem' })) await pause(500)
  await conclui(last, answer)
  following.delete(GUID)
}

/** Sent several times, a sale has the number that any of its requests got. */
async function answerTo(requests: readonly VendaEnviada[]): Promise<Answer> {
  let reason = ''
  for (const venda of requests) {
    const answer = await procuraNumero(venda, 'free')
    if (typeof answer !== 'string') return answer
    reason ||= answer
  }
  return reason
}

/** Tells what became of a sale. One that never arrived can still be registered, unless its account holds it. */
async function conclui(venda: VendaEnviada, answer: Numero | string): Promise<void> {
  const [{ Mesa, GUIDBalcao }] = venda.registros.jsonPedido
  if (typeof answer === 'object') {
    await registraVenda(venda, answer)
    tell('Ela está registrada, não a receba de novo!', venda, `pedido ${answer.ID}`)
  } else if (answer || Mesa > 0 || GUIDBalcao) {
    esqueceVendas(({ GUID }) => GUID === venda.GUID)
    tell('Ela não foi registrada!', venda, answer || 'confira a conta')
  } else {
    asked = venda
    chamaMsgDaz(
      'respostaRegistrarVenda',
      `Uma venda paga não chegou ao servidor:\n${nomeDe(venda)}\nRegistrar agora?`,
      'Sim,Não',
    )
  }
}

const tell = (outcome: string, venda: VendaEnviada, detail: string): void =>
  chamaMsgDaz(`Uma venda tinha ficado sem resposta. ${outcome}\n${nomeDe(venda)}: ${detail}`)

let asked: VendaEnviada | undefined

export async function respostaRegistrarVenda(resposta: string): Promise<void> {
  const venda = asked!
  if (resposta !== 'Sim') esqueceVendas(({ GUID }) => GUID === venda.GUID)
  else {
    const answer = await pedeNumero(venda)
    if (answer) conclui(venda, answer)
    else procuraVendasDeixadas()
  }
}
