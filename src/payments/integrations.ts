// Payments that a card program, a card terminal or a provider of Pix takes. Each integration declares itself beside its
// own steps, and the payment screen only asks who takes a payment:
//
//     integration({ kinds: [6], charge: vendeStone, remove: perguntaEstornoStone })

import type { Pagamento } from '../checkout/payments'
import { ehPOS } from '../core/downloaded/kinds'
import type { FormaDePagamento } from '../core/downloaded/records'
import { jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import { Registry } from '../core/registry'
import { ehElginM10Terminal } from '../device/models'
import { configImpressoraLocal } from '../device/own-printer'
import { type Printer, printerFor } from '../device/printers'

interface Integration {
  /** The `IDTipoAplicacao` of the payment forms that it takes. */
  kinds: readonly number[]
  /** Charges a payment that was just listed. Its result goes into that very payment; refused, it leaves the list. */
  charge: (pagamento: Pagamento) => void
  /** Gives a payment back, once the user has confirmed it, and takes it off the list. */
  remove: (pagamento: Pagamento) => void
  /** How a payment is found again at whoever took it, read from what the device answered. */
  reference?: (answer: unknown) => string
  /** The printer built into its card terminals, and their models in the catalogue. */
  printer?: Printer & { models: readonly number[] }
}

const integrations = new Registry<number, Integration>('integrations')

/** Declares an integration, at the top level of its module. */
export function integration(declared: Integration): void {
  for (const kind of declared.kinds) integrations.set(kind, declared)
  if (declared.printer) printerFor(declared.printer.models, declared.printer)
}

export const integrationOf = (kind: number): Integration | undefined => integrations.get(kind)

export const ehPix = (kind: unknown): boolean => Number(kind) === 1 || Number(kind) === 12

type Form = Pick<FormaDePagamento, 'IDTipoAplicacao'>

/** The integration of a payment form; absent for money that changes hands by itself. */
export const kindOf = ({ IDTipoAplicacao }: Form): number | undefined => {
  const kind = Number(IDTipoAplicacao ?? -1)
  return kind >= 0 ? kind : undefined
}

/** A card terminal or the card program takes this terminal's payments of a form. */
export const temPinPadPOS = (forma: Form): boolean =>
  kindOf(forma) === 0 || Number(jsonConfiguracoesTerminal.IDPinPadPOS) > 0

/** These devices look like card terminals and only print. */
export const soImprime = (): boolean =>
  ehElginM10Terminal() && [1, 8, 9, 10, 11, 12, 13, 14, 15].includes(configImpressoraLocal())

/** The venue's server charges these, whatever the terminal. */
const byServer = [1, 2, 4, 12]
/** The card terminal itself charges this one. */
const byItself = 10

/**
 * The integration that has to charge a form's payments on this terminal. Absent where the customer pays at a machine
 * that this system doesn't know: such a payment is only listed.
 */
export function chargedBy(forma: Form): number | undefined {
  const kind = kindOf(forma)
  if (kind === undefined || byServer.includes(kind)) return kind
  if (kind === byItself) return ehPOS() ? kind : undefined
  return (ehPOS() ? !soImprime() : temPinPadPOS(forma)) ? kind : undefined
}
