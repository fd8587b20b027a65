// The payments as they are recorded: what each leaves in the drawer or with the card company.

import { doCaixa } from '../../cash/session'
import { tiposPagamento } from '../../core/downloaded/payment-kinds'
import { fomataValorNumerico } from '../../core/money'
import type { Caixa, Pedido } from '../../core/records/kinds'
import { calculaTotalPagamentoSelecionado } from '../balance'
import { jsonPagamentosSelecionados, type Pagamento, present } from '../payments'
import { state } from '../state'
import { proximo } from './counters'

/** What each payment leaves in the drawer or with the card company, and the change that was given out of it. */
function semTroco(): { pagamento: Pagamento; Valor: number; Troco: number }[] {
  let change = state.emRepique ? 0 : calculaTotalPagamentoSelecionado().trocoRealPagamentoSelecionado
  return jsonPagamentosSelecionados.map((pagamento) => {
    const { Tipo, ValorMaior, Valor } = pagamento
    const Troco =
      Tipo === tiposPagamento.dinheiro && ValorMaior <= 0 ? Math.max(Math.min(change, Valor), 0) : 0
    change = fomataValorNumerico(change - Troco)
    return { pagamento, Valor: fomataValorNumerico(Valor - Troco), Troco }
  })
}

/** What an integration knows of its payment, where it knows it. */
const known = [
  'IDTransacaoTef',
  'TEFNSU',
  'preferenceId',
  'TEFAutorizacao',
  'IDTipoAplicacao',
  'jsonResult',
  'jsonResultElginPay',
  'BINUtilizado',
] as const

/** An amount beyond the bill, in the server's words. */
export const valorMaiorTexto = ({ ValorMaior }: Pagamento): number | string =>
  ValorMaior > 0 ? ValorMaior.toFixed(8) : 0

export function adicionaPagamentos(pedido: Pedido): Caixa[] {
  return semTroco().map(({ pagamento, Valor, Troco }) => ({
    ID: proximo('IDUnicoCaixa'),
    GUID: pagamento.GUID,
    IDPedido: pedido.ID,
    GUIDPedido: pedido.GUID,
    Data: pedido.Data,
    IDFormaPagamento: pagamento.ID,
    Valor,
    ...doCaixa(),
    Upload: 0,
    Operador: pedido.Operador,
    OperadorNome: pedido.OperadorNome,
    Tipo: pagamento.Tipo,
    ClienteAssinada: JSON.stringify(pagamento.ClienteAssinada),
    Impresso: 0,
    Nome: pagamento.Nome,
    Troco,
    Repique: pagamento.Repique,
    ValorMaior: valorMaiorTexto(pagamento),
    IDOperadorCortesia: pagamento.IDOperadorCortesia,
    MotivoCortesia: pagamento.MotivoCortesia,
    IdentificacaoIntermediador: pagamento.IdentificacaoIntermediador,
    result: pagamento.result ? JSON.stringify(pagamento.result) : '',
    ...present(pagamento, known),
    ...(pagamento.AplicacaoOK && { AplicacaoOK: true }),
  }))
}
