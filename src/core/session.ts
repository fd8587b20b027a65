// One device, one running application. Each start writes an identity of its own where all windows of the device see
// it; the one that finds another's there has lost the session and closes.

import { formataImgRedonda } from '../ui/builders'
import { form, showForm } from '../ui/form'
import { action, html } from '../ui/html'
import { Toast } from '../ui/toast'
import { confirmaencerrarApp } from './exit'
import './session.css'
import { stopTraffic } from './server/transport'
import { store, stored } from './storage'
import { createUUID } from './text'

const lost = 'Sessão desconectada por outra neste mesmo device'

let guidSessao = ''
/** Timers are numbered as they are set: this one came before all others of the session. */
let firstTimer = 0

const frmDesconectado = form({
  id: 'frmDesconectado',
  modal: 'fullscreen',
  label: 'Sessão desconectada',
  layout: () => html`
    <button type="button" id="lblLoginFecharCopy" class="quiet" title="fechar aplicativo"
      aria-label="fechar aplicativo" ${action('iniciaFecharApp')}>
      ${formataImgRedonda('imagens/ico_close.png', 'navy', 35)}</button>
    <p id="Label12">${lost}</p>`,
  onCancel: () => {},
})

/** Takes the session of this device over. */
export function iniciaSessao(): void {
  guidSessao = createUUID()
  store('guidSessao', guidSessao)
  firstTimer = nextTimer()
  validaSessao()
}

const nextTimer = (): number => Number(setTimeout(() => {}))

/** Whether this window still holds the session. It asks itself again every 10 s. */
function validaSessao(): boolean {
  if (stored('guidSessao') === guidSessao) {
    setTimeout(validaSessao, 10000)
    return true
  }
  Toast(lost)
  showForm(frmDesconectado)
  setTimeout(fecharJanelaDesconectada, 5000)
  return false
}

function fecharJanelaDesconectada(): void {
  confirmaencerrarApp('SIM')
  // A browser may refuse to close a tab that the user opened. It stays covered then, and does nothing any more.
  stopTraffic()
  for (let timer = nextTimer(); timer >= firstTimer; timer--) clearTimeout(timer)
}
