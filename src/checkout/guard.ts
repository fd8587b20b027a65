// One payment step at a time: while a sale is being finished, its payments stay as they are.
import { Toast } from '../ui/toast'

/** A step that never ends must not hold the terminal for longer. */
const longest = 5000
let release: ReturnType<typeof setTimeout> | undefined

/** Whether a payment step may begin. The finishing of a sale also keeps others from beginning. */
export function permiteSeguirPagamento(fecha = true): boolean {
  if (release) {
    Toast('Aguarde um momento, em pagamento')
    return false
  }
  if (fecha) release = setTimeout(desbloqueiaPagamentoSeguranca, longest)
  return true
}

/** The step is over, well or badly. */
export function desbloqueiaPagamentoSeguranca(): void {
  clearTimeout(release)
  release = undefined
}
