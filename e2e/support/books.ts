// What the venue's books say about an evening.
import { fomataValorNumerico, formataValor } from '../../src/core/money'
import { lastSession, orders, payments, withdrawals } from '../../venue/books/cash'
import { items as accountItems, amountOf } from '../../venue/books/items'
import { items as counterItems } from '../../venue/books/records'
import type { RunningVenue } from '../../venue/server/server'

const sum = (amounts: number[]) => fomataValorNumerico(amounts.reduce((total, amount) => total + amount, 0))

interface Sold {
  Qtde: number
  Preco: number
}

/** Each order: what was sold, what is due, and what was paid. */
export function books({ records }: RunningVenue) {
  return records.find(orders).map((order) => {
    const ofCounter = records.find(counterItems, { GUIDPedido: order.GUID }) as unknown as Sold[]
    const ofAccount = records.find(accountItems, { Venda: order.GUID })
    const sold = sum([...ofCounter.map(({ Qtde, Preco }) => Qtde * Preco), ...ofAccount.map(amountOf)])
    const {
      ValorServicoCobrado = 0,
      ValorServicoMenor = 0,
      ValorDesconto = 0,
    } = order as Record<string, number>
    const paid = records
      .find(payments, { GUIDAbertura: order.GUIDAbertura })
      .filter(({ GUIDPedido }) => GUIDPedido === order.GUID)
    return {
      sold,
      due: sum([sold, ValorServicoCobrado, -ValorServicoMenor, -ValorDesconto]),
      paid: paid.map(({ Nome, Valor }) => `${Nome} ${formataValor(Number(Valor))}`),
      total: sum(paid.map(({ Valor, ValorMaior }) => Number(Valor) - Number(ValorMaior))),
    }
  })
}

/** The cash that lies in the drawer of a register: what it was opened with, what sales brought and what was taken out. */
export function drawer({ records }: RunningVenue, IDCaixa: number): number {
  const { GUID, Troco } = lastSession(records, IDCaixa)!
  const cash = records
    .find(payments, { GUIDAbertura: GUID })
    .filter(({ Nome, Cancelado }) => Nome === 'Dinheiro' && !Cancelado)
  const taken = records.find(withdrawals, { GUIDAbertura: GUID })
  return sum([Troco, ...cash.map(({ Valor }) => Number(Valor)), ...taken.map(({ Valor }) => -Valor)])
}
