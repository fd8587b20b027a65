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

/** Tells the cashier what of these payments lies in another drawer. The server books that this one gives it back. */
export function avisaDevolucao(pagamentos: readonly Recebido[]): void {
  const [caixa] = JsonCaixaAberto
  const emOutro = pagamentos.filter(
    ({ GUIDAbertura, IDFormaPagamento }) =>
      GUIDAbertura &&
      GUIDAbertura !== caixa?.GUID &&
      jsonFormasDePagamento.some((forma) => forma.ID === IDFormaPagamento && ehDinheiro(forma)),
  )
  if (emOutro.length)
    chamaMsgDaz(
      `R$ ${formataValor(sumOf(emOutro, ({ Valor }) => Valor))} foram recebidos em outro caixa.\nDevolva-os desta gaveta: a retirada já está registrada.`,
    )
}
