// A part of a table or card is paid, and the account stays open: the server keeps the payments with the account until
// the rest is paid.

import { formataDataHora } from '../../core/dates'
import { jsonOperadores } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { ChamaServicoAjax } from '../../core/link'
import { ReativaSobeVendas } from '../../core/records/upload'
import { ehNumerico } from '../../core/text'
import { CleanJsonPagamentoTef } from '../../payments/kept'
import { abreGaveta } from '../../printing/cash-desk'
import { TemVendasCarrinho } from '../../sales/modes'
import { retMesaAtual } from '../../tables/account'
import { retornaParciaisMesas } from '../../tables/opening/opening'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { isShown } from '../../ui/form'
import { chamaMsgDaz } from '../../ui/message'
import { Toast } from '../../ui/toast'
import { verificaClick } from '../../ui/touch'
import { calculaTotalPagamentoSelecionado } from '../balance'
import { desbloqueiaPagamentoSeguranca } from '../guard'
import { jsonPagamentosSelecionados, type Pagamento } from '../payments'
import { focartxtPagamento } from '../screen/entry'
import { iniciaPagamento, iniciaPagamentoFinal } from './finish'

export function ClickIniciaPagamentoParcial(): void {
  if (verificaClick('ClickIniciaPagamento')) chamaIniciaPagamentoParcial()
}

export function chamaIniciaPagamentoParcial(): void {
  if (calculaTotalPagamentoSelecionado().totalPagamentoSelecinadoSemParcial <= 0) {
    Toast('Digite algum valor para pagamento')
    focartxtPagamento()
  } else if (isShown({ id: 'frmMesaFuncoes' }))
    Toast('Não permitido estando em recebimento parcial por item!')
  else if (TemVendasCarrinho())
    chamaMsgDaz('Não permitido com vendas em andamento ainda não enviadas para produção!')
  else
    chamaMsgDaz('respondePerguntaContinuarParcial', 'Inserir pagamento parcial?', 'Sim,Não', 'Pedido Online')
}

export function respondePerguntaContinuarParcial(resposta: string): void {
  if (resposta === 'Sim') iniciaPagamento(-1)
}

export function iniciaPagamentoParcialFinal(it = indiceUsuarioLogado): void {
  if (authorised(rights.partialPayment, 'iniciaPagamentoParcialFinal', it)) iniciaPagamentoFinal()
}

/** A payment as the server keeps it with the account. What a payment doesn't have stays away. */
function adicionaPagamentosPacialNova(pagamento: Pagamento): object {
  const { IDOperadorCortesia, MotivoCortesia, result, Terminal, TEFNSU, TEFAutorizacao } = pagamento
  const { tefConfirmado, IDTipoAplicacao, jsonResult, AplicacaoOK, jsonResultElginPay } = pagamento
  return {
    GUID: pagamento.GUID,
    Mesa: retMesaAtual(false),
    Data: formataDataHora(new Date()),
    IDFormaPagamento: pagamento.ID,
    Valor: String(pagamento.Valor),
    Operador: jsonOperadores[indiceUsuarioLogado]?.ID,
    ClienteAssinada: pagamento.ClienteAssinada,
    IDOperadorCortesia,
    MotivoCortesia,
    result: result ? JSON.stringify(result) : undefined,
    Terminal,
    TEFNSU: TEFNSU || undefined,
    TEFAutorizacao: TEFAutorizacao || undefined,
    tefConfirmado,
    IDTipoAplicacao,
    jsonResult: jsonResult || undefined,
    AplicacaoOK: AplicacaoOK || undefined,
    jsonResultElginPay: jsonResultElginPay || undefined,
  }
}

export function chamafinalizaVendaParcial(): void {
  const payments = jsonPagamentosSelecionados.filter(({ Parcial }) => !Parcial)
  if (payments.some(({ ClienteAssinada }) => ClienteAssinada)) {
    Toast('Não permitido parcial com assinadas!')
    desbloqueiaPagamentoSeguranca()
  } else
    ChamaServicoAjax('InserirCaixaParcial', 'retornachamafinalizaVendaParcial', {
      jsonCaixaParcial: JSON.stringify(payments.map(adicionaPagamentosPacialNova)),
    })
}

export function retornachamafinalizaVendaParcial(texto: string): void {
  desbloqueiaPagamentoSeguranca()
  if (ehNumerico(texto)) {
    CleanJsonPagamentoTef(jsonPagamentosSelecionados)
    abreGaveta()
    retornaParciaisMesas(1)
  } else Toast(texto)
  ReativaSobeVendas(10)
}
