// Fields on terminals without a keyboard: a touch opens the keypad dialog, whose answer is written back.
import type { Name, Taking } from '../../core/names'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { control } from '../../ui/form'
import { ehComTecladoFoco } from '../../ui/input/usage'

export const campo = (id: string): HTMLInputElement => control<HTMLInputElement>(id)

/** Whether a touch on a field is to bring keys onto the screen. The device's own keyboard then stays away. */
export function pedeTeclas(id: string): boolean {
  if (!ehComTecladoFoco()) return false
  campo(id).blur()
  return true
}

export function perguntaCampo<N extends Name>(
  id: string,
  resposta: N & Taking<N, [string]>,
  placeHolder: string,
  textoPadrao = campo(id).value,
): void {
  if (pedeTeclas(id)) chamaTecladoNumericoModal<N>(resposta, placeHolder, '', textoPadrao)
}

/** The answer that writes into a field, as if it had been typed there. */
export const preenche =
  (id: string) =>
  (texto: string): void => {
    campo(id).value = texto
    campo(id).dispatchEvent(new Event('input', { bubbles: true }))
  }
