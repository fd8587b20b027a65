// Makes a family of card terminals one of the integrations.
import { type Integration, integration } from '../integrations'
import { type Family, families } from './family'
import { estornaPagamentoPOS } from './refund'
import { chamaVendePOS, retomaVendaPOS } from './sale'

type Declared<Resultado extends object> = Family<Resultado> &
  Pick<Integration<Resultado>, 'reference' | 'brand' | 'printer' | 'reprint'>

/** Declares a family, at the top level of its file. Only `index.ts` imports such a file: all else has loaded by then. */
export function cardTerminal<Resultado extends object>(family: Declared<Resultado>): void {
  const { kind, reference, brand, printer, reprint } = family
  families.set(kind, family)
  integration<Resultado>({
    kinds: [kind],
    charge: (cobranca) => chamaVendePOS(family, cobranca),
    refund: (estorno) => estornaPagamentoPOS(family, estorno),
    recover: (guardado) => retomaVendaPOS(family, guardado),
    reference,
    brand,
    printer,
    reprint,
  })
}
