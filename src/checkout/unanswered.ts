// Sales that were sent for their number and left without an answer: the cashier went on to something else, or the page
// was closed. The server may have numbered them, and then they count. Whenever the screen is free, the terminal finds out
// and tells the cashier.
import { formataValor } from '../core/money'
import type { VendaEnviada } from '../core/records/kinds'
import { lists, sent, waitingIn } from '../core/records/store'
import { modes } from '../sales/modes'
import { chamaMsgDaz } from '../ui/message'
import { registraVenda } from './completion'
import { type Answer, pedeNumero, procuraNumero } from './order-number'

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

/** Tells what became of a sale. Without an answer it is looked for again, when the screen is free the next time. */
async function conclui(venda: VendaEnviada, answer: Answer): Promise<void> {
  if (typeof answer === 'object') {
    await registraVenda(venda, answer)
    chamaMsgDaz(
      `Uma venda tinha ficado sem resposta. Ela está registrada, não a receba de novo!\n${nomeDe(venda)}: pedido ${answer.ID}`,
    )
  } else if (answer) {
    esqueceVendas(({ GUID }) => GUID === venda.GUID)
    chamaMsgDaz(`Uma venda tinha ficado sem resposta. Ela não foi registrada!\n${nomeDe(venda)}: ${answer}`)
  }
}

let searching = false

/** Finds out what became of the last sale without an answer. */
export async function procuraVendaSemResposta(): Promise<void> {
  if (searching) return
  searching = true
  try {
    await procura()
  } finally {
    searching = false
  }
}

async function procura(): Promise<void> {
  const last = lists.jsonVendasEnviadas.at(-1)
  if (!last) return
  const isLast = ({ GUID }: { GUID: string }) => GUID === last.GUID
  // The page was closed while it tidied up.
  if (lists.jsonPedido.some(isLast)) return esqueceVendas(isLast)
  let reason = ''
  // Sent several times, a sale has the number that any of its requests got.
  for (const venda of lists.jsonVendasEnviadas.filter(isLast).reverse()) {
    const answer = await procuraNumero(venda)
    if (typeof answer !== 'string') return conclui(venda, answer)
    reason ||= answer
  }
  if (reason) conclui(last, reason)
  else pergunta(last)
}

let asked: VendaEnviada | undefined

/** The request never arrived. Only the cashier knows whether the customer has paid. */
function pergunta(venda: VendaEnviada): void {
  asked = venda
  chamaMsgDaz(
    'respostaRegistrarVenda',
    `Uma venda paga não chegou ao servidor:\n${nomeDe(venda)}\nRegistrar agora?`,
    'Sim,Não',
  )
}

export async function respostaRegistrarVenda(resposta: string): Promise<void> {
  const venda = asked!
  if (resposta === 'Sim') await conclui(venda, await pedeNumero(venda))
  else esqueceVendas(({ GUID }) => GUID === venda.GUID)
}
