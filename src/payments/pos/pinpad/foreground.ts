// A card terminal that takes the payments of other terminals must stay in sight: whenever it is put behind another
// application, it comes back.

import { ehPinPadPOS } from '../../../core/downloaded/terminal-kind'
import { state as core } from '../../../core/state'
import { ehPagSeguroPax, ehStoneSumni } from '../../../device/models'
import { bringToFront } from '../../../device/shell'
import { Toast } from '../../../ui/toast'
import { state } from '../state'
import { encerraOperacao } from '../window'

function chamaPinPadPosPraFrente(): void {
  if (!ehPinPadPOS() || !core.loginOK) return
  try {
    bringToFront()
  } catch (error) {
    console.error(error)
    Toast(error)
  }
}

export function onVisibilityChange(): void {
  if (!ehPinPadPOS() || core.chamouSairAppPosTef) return
  // While a card is read, the acquirer's own application shows; only these two let it be left.
  if (!state.emTransacaoPOS || ehPagSeguroPax()) chamaPinPadPosPraFrente()
  else if (ehStoneSumni()) {
    chamaPinPadPosPraFrente()
    setTimeout(encerraOperacao, 30)
  }
}
