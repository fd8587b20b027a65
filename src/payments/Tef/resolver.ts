// Payments of the card program that belong to no sale: the page ended, or the line was lost, between their approval and
// the end of the sale. They are listed until each is undone or cancelled. The sale on the screen is left alone.
import './resolver.css'
import cross from 'lucide-static/icons/circle-x.svg'
import { emPagamento } from '../../checkout/open'
import { iconeDoTipo } from '../../checkout/payment-icons'
import { formataValor } from '../../core/money'
import { emRecebimentoAutomaticoPorentregador } from '../../delivery/orders/drivers/receiving-run'
import { glyph } from '../../ui/builders'
import { chamaListaModal, fecharTELAListaModal } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { isShown } from '../../ui/form'
import { html, type Markup } from '../../ui/html'
import { deixados, emAberto, type Guardado } from '../kept'
import { estornos } from '../kinds'
import { verificaPagamentosDeixados } from '../leftovers'
import { inserirLogTef, passosTef } from '../logs'
import { estorna } from '../refund'
import type { RespostaTef } from './protocol'
import { chamaDesfazerTefTef } from './reversal'

let jsonPagamentosTefResolver: Guardado[] = []

/** A sale that was sent to the program counts as one of its payments, whether or not it answered. */
const ehPagamentoTef = ({ result, Notas }: Guardado): boolean =>
  Boolean(result) || Notas?.sequencial !== undefined

export const pagamentosTefPendentes = (): Guardado[] => deixados().filter(ehPagamentoTef).filter(emAberto)

listKind('SelecionaTefProblemaCancelar', {
  rows: () => jsonPagamentosTefResolver,
  row: listaTefResolver,
  mark: (kept) => glyph(ehPagamentoTef(kept) ? cross : iconeDoTipo(kept.Tipo)),
  buttons: () => [],
  mayClose() {
    chamaMsgDaz(
      'confirmaFecharTefProblemas',
      'Tem certeza que deseja fechar esta tela. Se não resolver o problema por aqui até o próximo recebimento em TEF, somente será possível resolver pelo console do aplicativo de TEF?',
      'Sim,Não',
      'TEF',
    )
    return false
  },
})

function listaTefResolver(kept: Guardado): Markup {
  const { Nome, Valor, Conta, TEFCancelado } = kept
  if (!ehPagamentoTef(kept)) return html`${Nome} R$ ${formataValor(Valor)} (${Conta})`
  const result = kept.result as RespostaTef | ''
  return html`<span class="line tef-left ${TEFCancelado === estornos.feito && 'reversed'}">
    <span class="grow">
      <strong>(TEF) - ${Nome}</strong>
      <span>${result ? `NSU:${result.transacao_nsu} AUT:${result.transacao_autorizacao}` : 'Sem resposta do TEF'}</span>
      <span>${Conta}: ${TEFCancelado === estornos.feito ? 'estornado' : 'sem venda, toque para estornar'}</span>
    </span>
    <b class="figure">R$ ${formataValor(Valor)}</b>
  </span>`
}

/** Brings up what interrupted sales have left: first the card program's payments, and then any other. */
export function verificaTemTefResolver(): void {
  if (emRecebimentoAutomaticoPorentregador()) return
  // An order pad opens its payment above the review.
  if (!emPagamento() && !isShown({ id: 'frmVendas' }) && !isShown({ id: 'frmVendasVertical' })) return
  if (!pagamentosTefPendentes().length) {
    verificaPagamentosDeixados()
    return
  }
  jsonPagamentosTefResolver = deixados()
  for (const kept of jsonPagamentosTefResolver)
    if (kept.TEFCancelado === undefined) inserirLogTef(kept, passosTef.pendente, 'Tela Tef Resolver')
  chamaListaModal('SelecionaTefProblemaCancelar', 'TEF')
}

export async function SelecionaTefProblemaCancelar(it: number): Promise<void> {
  const kept = jsonPagamentosTefResolver[it]
  if (!kept) return
  if (!ehPagamentoTef(kept)) return chamaMsgDaz('verificaTemTefResolver', 'Não é TEF!')
  if (!emAberto(kept)) return chamaMsgDaz('verificaTemTefResolver', 'TEF já esta cancelado!')
  await (kept.result ? estorna(kept) : chamaDesfazerTefTef(kept, Number(kept.Notas?.sequencial)))
  verificaTemTefResolver()
}

export function confirmaFecharTefProblemas(resposta: string): void {
  if (resposta === 'Não') return
  fecharTELAListaModal()
  verificaPagamentosDeixados()
}
