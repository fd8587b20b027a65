// What follows an order by itself when that is changed: the fee of its address, a discount in percent, exact cash, and the
// change that the customer is brought. Whoever has just changed it reads what they have become, and can tell him.
import { formataValor } from '../../core/money'
import { informadoDaEntrega, planejadoDaEntrega } from '../../sales/payments'
import { state as sale } from '../../sales/state'
import { pedidoAtual } from '../state'

function agora(): string[] {
  const { pagamentos, troco } = informadoDaEntrega() ?? planejadoDaEntrega()
  const Taxa = pedidoAtual()?.Taxa
  const amounts = [
    ...(Taxa === undefined ? [] : [{ Nome: 'Taxa', Valor: Taxa }]),
    { Nome: 'Desconto', Valor: sale.totalDesconto },
    ...pagamentos,
    { Nome: 'Troco', Valor: troco },
  ]
  return amounts.map(({ Nome, Valor }) => `${Nome}: R$ ${formataValor(Valor)}`)
}

let combinado: readonly string[] = []

/** The screen has added up an order as it was agreed. */
export function anotaCombinado(): void {
  combinado = agora()
}

/** What has changed by itself since it was last asked. */
export function mudouSozinho(): string[] {
  const changed = agora().filter((amount) => !combinado.includes(amount))
  anotaCombinado()
  return changed
}
