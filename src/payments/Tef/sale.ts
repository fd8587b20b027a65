// A card at the till's pinpad. The program approves it and holds it open: it is confirmed when the sale is finished,
// and undone when it isn't.
import { type Cobranca, integration } from '../integrations'
import { anota, CleanJsonPagamentoTef, guardado } from '../kept'
import { programaTef } from '../kinds'
import { inserirLogTef, logNaoAutorizada, passosTef } from '../logs'
import {
  editaTefNSU,
  nomeDoPagamento,
  pagamentoAprovado,
  pagamentoEmDuvida,
  recusaPagamento,
} from '../result'
import { chamaFormTefFinal, fechaFormTefEm, fechaFormTefFinal, kivTef_atualizarLogTela } from '../window'
import { RecusaTef } from './client'
import { type RespostaTef, retornos } from './protocol'
import { pagamentosTefPendentes, verificaTemTefResolver } from './resolver'
import { estornaPagamentoTef, perguntaQualViaReimprimir } from './reversal'
import { aceita, kivTef_iniciar, mostraErroTef } from './session'

integration<RespostaTef>({
  kinds: [programaTef],
  charge: chamaVenderTef,
  refund: (estorno) => estornaPagamentoTef(estorno),
  reprint: (estorno) => perguntaQualViaReimprimir(estorno),
  reference: (result) => ({ NSU: result.transacao_nsu, AUT: result.transacao_autorizacao }),
  brand: (result) => result.transacao_administradora?.toUpperCase(),
})

/** How long "Retire o Cartão..." shows, in ms. */
const removeCardTime = 2000

async function chamaVenderTef(cobranca: Cobranca): Promise<void> {
  const { pagamento } = cobranca
  chamaFormTefFinal(nomeDoPagamento(pagamento))
  inserirLogTef(pagamento, passosTef.iniciada)
  try {
    pagamento.result = await kivTef_venderTef(cobranca)
  } catch (error) {
    return vendaNaoAutorizada(cobranca, error)
  }
  tefSeguePagamento(cobranca)
  kivTef_atualizarLogTela('Retire o Cartão...')
  await fechaFormTefEm(removeCardTime)
}

async function kivTef_venderTef({ pagamento, forma, Valor }: Cobranca): Promise<RespostaTef> {
  const tef = await kivTef_iniciar()
  kivTef_atualizarLogTela('Iniciando venda...')
  const venda = {
    transacao_valor: Valor,
    transacao_tipo_cartao: forma.NomeTef,
    transacao_produto: forma.NomeBandeiraTef,
    transacao_rede: forma.RedeVBI,
  }
  const reply = await tef.cartaoVender(venda, (sequencial) => anota(pagamento, { sequencial }))
  return aceita(reply, retornos.SucessoComConfirmacao)
}

function tefSeguePagamento(cobranca: Cobranca): void {
  const { pagamento } = cobranca
  // Whoever closed the list of these was told that the next payment ends it.
  CleanJsonPagamentoTef(pagamentosTefPendentes())
  editaTefNSU(pagamento, pagamento.result)
  pagamentoAprovado(cobranca)
  inserirLogTef(pagamento, passosTef.aprovada)
}

async function vendaNaoAutorizada(cobranca: Cobranca, error: unknown): Promise<void> {
  const wasSent = guardado(cobranca.pagamento.GUID)?.Notas?.sequencial !== undefined
  // The program may have approved it and the answer got lost: it stays on the device until it is undone.
  const unanswered = wasSent && !(error instanceof RecusaTef)
  if (unanswered) pagamentoEmDuvida(cobranca)
  else recusaPagamento(cobranca)
  logNaoAutorizada(cobranca.pagamento)
  await mostraErroTef(error)
  fechaFormTefFinal()
  if (unanswered) verificaTemTefResolver()
}
