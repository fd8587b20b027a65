// What a guest pays too much at a table or on a card: change, or a tip for the attendant.
import { formatanumero } from '../core/money'
import { chamaTef } from '../payments/charge'
import { jsonConfiguracoes } from '../terminal/settings'
import { chamaMsgDaz } from '../ui/message'
import { type Pagamento, pagamentoPorGUID } from './payments'
import { ExluiPagamentoSelecionadoFinal } from './removal'
import { carregaPagamentoSelecionado } from './rows'

/** The payment that the question is about. */
let asked = ''

/** Settles what a payment brought too much, and then has it charged. */
export function verificaTemPagamentoMaiorRepique(pagamento: Pagamento): void {
  const { GUID, Tipo, ValorMaior } = pagamento
  asked = GUID
  const { valorMaiorPagamento, valorMaiorPagamentoDinheiro } = jsonConfiguracoes
  const setting = Number((Tipo === 1 ? valorMaiorPagamentoDinheiro : valorMaiorPagamento) ?? 0)
  if (ValorMaior <= 0) chamaTef(pagamento)
  else if (setting === 0)
    chamaMsgDaz(
      'respostaPagamentoRepiqueMesaCartao',
      `Lançar repique de R$ ${formatanumero(ValorMaior)} para o atendente?`,
      'Sim,Não,Cancelar',
      'Pagamento',
    )
  else respostaPagamentoRepiqueMesaCartao(setting === 1 ? 'Sim' : 'Não')
}

export function respostaPagamentoRepiqueMesaCartao(resposta: string): void {
  const pagamento = pagamentoPorGUID(asked)
  if (!pagamento) return
  if (resposta === 'Cancelar') ExluiPagamentoSelecionadoFinal(pagamento)
  else {
    pagamento.Repique = resposta === 'Sim' ? 1 : 0
    // Cash that is no tip is handed back.
    if (!pagamento.Repique && pagamento.Tipo === 1) pagamento.ValorMaior = 0
    carregaPagamentoSelecionado()
    chamaTef(pagamento)
  }
}
