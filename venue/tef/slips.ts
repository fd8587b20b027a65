// What a card network prints of a charge, or of its cancellation.
import { dateText } from '../../src/core/dates'
import { formataValor } from '../../src/core/money'
import { authorisationOf, type CardCharge } from '../books/payments/card-charges'

/** The lines of the shop's copy and of the customer's. */
export function slipsOf(charge: CardCharge, cancelled = false): Record<'shop' | 'customer', string[]> {
  const copy = (whose: string): string[] => [
    'REDE DE TESTE - SEM VALOR',
    `VIA ${whose}`,
    `${cancelled ? 'CANCELAMENTO' : 'VENDA'} ${charge.Tipo} ${charge.Bandeira}`,
    dateText(new Date(charge.Hora)),
    `NSU ${charge.NSU}  AUT ${authorisationOf(charge)}`,
    `VALOR R$ ${formataValor(charge.Valor)}`,
  ]
  return { shop: copy('DO ESTABELECIMENTO'), customer: copy('DO CLIENTE') }
}
