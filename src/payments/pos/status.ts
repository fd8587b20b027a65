// The line on which a remote pinpad says what it is doing.
import { ehPinPadPOS } from '../../core/downloaded/kinds'
import { Toast } from '../../ui/toast'

/** Says it on a remote pinpad. Other terminals stay silent. */
export function strPOS(msgPos: string): void {
  if (ehPinPadPOS()) Toast(msgPos)
}
