// How the server answers a change to ranges, their products and their cards.
import { ehNumerico } from '../../core/text'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'

/** Whether a change was made. The server's reason why not is shown, or `failure` when it gives none. */
export function mudouGerados(texto: string, failure: string): boolean {
  if (!texto.trim()) Toast(failure)
  else if (!ehNumerico(texto)) chamaMsgDaz('focarCampoInicio', texto)
  return ehNumerico(texto)
}
