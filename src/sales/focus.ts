// Where what is typed and scanned goes while nothing else is asked for.
import { control, isShown, topForm } from '../ui/form'
import { ehPraFocar } from '../ui/usage'
import { frmVendas } from './screen'

/** Gives the keyboard back to the sale. Terminals that are used by touch keep their keyboards closed. */
export function focartxtTecladoNumerico(): void {
  if (ehPraFocar() && isShown(frmVendas) && !topForm()?.modal) control('txtVendasProcura').focus()
}

/** What is typed or scanned while a button has the focus begins a code all the same. */
export function recebeTecla({ key, target, ctrlKey, altKey }: KeyboardEvent): void {
  const typed = key.length === 1 && key !== ' ' && !ctrlKey && !altKey
  if (typed && !(target instanceof HTMLInputElement)) control('txtVendasProcura').focus()
}
