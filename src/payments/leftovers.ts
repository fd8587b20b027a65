// Charges that an interrupted sale has left on the device. An approved one is offered to the next payment of its account;
// of one that was still running, its integration finds out what became, or the cashier is told to.
import { emPagamento } from '../checkout/open'
import { devolvePagamento } from '../checkout/payments'
import { carregaPagamentoSelecionado } from '../checkout/screen/rows'
import { guard } from '../core/calls'
import { jsonFormasDePagamento } from '../core/downloaded/records'
import { rights } from '../core/downloaded/rights'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'
import { notify } from '../ui/dialogs/message'
import { chargedBy, integrationOf, takenBy } from './integrations'
import { CleanJsonPagamentoTef, contaAtual, deixados, emAberto, type Guardado } from './kept'
import { programaTef } from './kinds'
import { naoSeSabeDaCobranca, nomeDoPagamento } from './result'

/** The leftovers that were brought up since the page started, or since the payment screen opened. */
const told = new Set<string>()
const offered = new Set<string>()
/** The leftovers whose notices are still to be answered, in their order; and the one that is to be forgotten. */
const asked: Guardado[] = []
let forgetting: Guardado

const takerOf = (kept: Guardado): number | undefined => {
  const forma = jsonFormasDePagamento.find(({ ID }) => ID === kept.ID)
  return takenBy(kept) ?? (forma && chargedBy(forma))
}

/** A charge that proves approved is news again. */
const newsOf = (kept: Guardado): string => `${kept.GUID} ${takenBy(kept)}`

const isBeingPaid = ({ Conta }: Guardado): boolean => emPagamento() && Conta === contaAtual()

/** Brings up what was left, one payment after another. The card program's payments have a list of their own. */
export function verificaPagamentosDeixados(): void {
  offered.clear()
  proximoPagamentoDeixado()
}

export function proximoPagamentoDeixado(): void {
  // Its answer leads here again.
  if (asked.length) return
  for (const kept of deixados().filter(emAberto)) {
    const taker = takerOf(kept)
    const approved = takenBy(kept) !== undefined
    const known = approved && isBeingPaid(kept) ? offered.has(kept.GUID) : told.has(newsOf(kept))
    if (known || taker === programaTef) continue
    told.add(newsOf(kept))
    const integration = taker === undefined ? undefined : integrationOf(taker)
    if (approved) pagamentoSemVenda(kept)
    else if (integration?.recover) guard(() => integration.recover?.(kept))
    else {
      CleanJsonPagamentoTef([kept])
      avisaPagamentoDeixado(kept, naoSeSabeDaCobranca(kept), 'OK')
    }
    return
  }
}

/** Offers an approved payment to its account when that is being paid, and else tells of it. `heading` stands above. */
export function pagamentoSemVenda(kept: Guardado, heading?: string): void {
  const text = [heading, 'Um pagamento aprovado ficou sem venda:', `${nomeDoPagamento(kept)} (${kept.Conta})`]
    .filter(Boolean)
    .join('\n')
  told.add(newsOf(kept))
  if (isBeingPaid(kept)) {
    offered.add(kept.GUID)
    avisaPagamentoDeixado(kept, `${text}\nUsar nesta conta?`, 'Usar,Agora não,Esquecer')
  } else
    avisaPagamentoDeixado(kept, `${text}\nAbra o recebimento dessa conta para usá-lo. Não cobre de novo!`)
}

/** Tells of a leftover. An approval may come while the cashier types: no key of his must answer "Esquecer". */
export function avisaPagamentoDeixado(kept: Guardado, texto: string, opcoes = 'OK,Esquecer'): void {
  asked.push(kept)
  notify(texto, 'respondePagamentoDeixado', opcoes)
}

export function respondePagamentoDeixado(resposta: string): void {
  const kept = asked.shift()!
  // While the notice waited for its turn, the payment screen may have closed.
  if (resposta === 'Usar' && isBeingPaid(kept)) {
    const { Conta, Notas, ...pagamento } = kept
    devolvePagamento(pagamento)
    carregaPagamentoSelecionado()
  }
  if (resposta === 'Esquecer') {
    forgetting = kept
    esquecePagamentoDeixado()
  } else proximoPagamentoDeixado()
}

/** The charge was settled somewhere else: that takes the word of somebody who may give cards their money back. */
export function esquecePagamentoDeixado(it = indiceUsuarioLogado): void {
  if (!authorised(rights.reverseCardPayment, 'esquecePagamentoDeixado', it)) return
  CleanJsonPagamentoTef([forgetting])
  proximoPagamentoDeixado()
}
