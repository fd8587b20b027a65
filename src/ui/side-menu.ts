// The menu that slides in from the side of a screen. Each screen fills it anew when it opens.
import fechar from 'lucide-static/icons/circle-x.svg'
import { glyph } from './builders'
import { control, form, hideForm, showForm } from './form'
import { action, type Content, draw, html } from './html'
import './side-menu.css'
import { verificaClick } from './touch'

const frmMenu = form({
  id: 'frmMenu',
  modal: true,
  label: 'Menu',
  layout: () => html`
    <header>
      <button type="button" class="row" ${action('ClickfuncaoFecharMenu')}>${glyph(fechar)}Fechar</button>
    </header>
    <nav id="lblMenu" class="rows scroll"></nav>`,
})

/** Opens the menu with these rows (`MenuVertical`). */
export function showMenu(rows: Content): void {
  draw(control('lblMenu'), rows)
  showForm(frmMenu)
  control('lblMenu').scrollTop = 0
}

/** Closes the menu, whichever screen it belongs to. */
export function fecharPainelGeral(): void {
  hideForm(frmMenu)
}

export function ClickfuncaoFecharMenu(): void {
  if (verificaClick()) fecharPainelGeral()
}
