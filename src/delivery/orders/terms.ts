// What was agreed with the customer follows his order when that becomes cheaper: a discount in percent, exact cash, the
// change that he is brought. Whoever has just changed the order reads what it has become, and can tell him.
import { formataValor } from '../../core/money'
import { informadoDaEntrega, planejadoDaEntrega } from '../../sales/payments'
import { state as sale } from '../../sales/state'

function agora(): string[] {
  const { pagamentos, troco } = informadoDaEntrega() ?? planejadoDaEntrega()
  const amounts = [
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
