// A guest may get his money back from another drawer than the one that took it.
import { ehDinheiro } from '../core/downloaded/payment-kinds'
import { jsonFormasDePagamento } from '../core/downloaded/records'
import { formataValor, sumOf } from '../core/money'
import { chamaMsgDaz } from '../ui/dialogs/message'
import { JsonCaixaAberto } from './session'

interface Recebido {
  GUIDAbertura?: string
  IDFormaPagamento?: number
  Valor: number
}

const total = (pagamentos: readonly Recebido[]): string =>
  formataValor(sumOf(pagamentos, ({ Valor }) => Valor))

/** Tells the cashier that some of this cash lies in another drawer. The server books that this one gives it back. */
export function avisaDevolucao(pagamentos: readonly Recebido[]): void {
  const [caixa] = JsonCaixaAberto
  const dinheiro = pagamentos.filter(({ IDFormaPagamento }) =>
    jsonFormasDePagamento.some((forma) => forma.ID === IDFormaPagamento && ehDinheiro(forma)),
  )
  const emOutro = dinheiro.filter(({ GUIDAbertura }) => caixa && GUIDAbertura && GUIDAbertura !== caixa.GUID)
  if (emOutro.length)
    chamaMsgDaz(
      `Devolva R$ ${total(dinheiro)} desta gaveta.\nR$ ${total(emOutro)} foram recebidos em outro caixa: a retirada já está registrada.`,
    )
}
