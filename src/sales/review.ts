// What an order pad is about to send, or the whole bill, as a list with its total.
import './review.css'
import back from 'lucide-static/icons/arrow-left.svg'
import send from 'lucide-static/icons/send.svg'
import { ehBalcao } from '../core/state'
import { glyph, montaHeader1LinhaPadrao } from '../ui/builders'
import { control, form, showForm } from '../ui/form'
import { action, draw, html } from '../ui/html'
import { verificaClick } from '../ui/touch'
import { carregaCarrinho } from './cart-list'
import { frmVendasVertical, mantemTelaVertical } from './order-pad'

/** 0: the bill, or an order at the counter. 1: the new items alone, before they are sent. */
export let tipoConfVertical = 1

export const frmVendasConferenciaVertical = form({
  id: 'frmVendasConferenciaVertical',
  layout: () => html`
    <header id="hbVendasConferenciaVertical"></header>
    <main>
      <ol id="lblVendasConferenciaVertical" class="cart scroll"></ol>
      <ol id="GridVendasConferenciaVertical" class="cart scroll"></ol>
    </main>
    <div id="lblVendasConferenciaVerticalTotalTotal" role="status"></div>
    <footer id="btVendasConferenciaVertical" class="buttons">
      <button type="button" ${action('clickMenufechafrmVendasConferenciaVertical')}>${glyph(back)}Voltar</button>
      <button type="button" class="primary" ${action('clickFinalizaVendaMesa')}>${glyph(send)}Enviar</button>
    </footer>`,
  onShow: () => {
    const title = tipoConfVertical === 0 ? 'Conta' : 'Conferência'
    draw(
      control('hbVendasConferenciaVertical'),
      montaHeader1LinhaPadrao('', title, 'clickMenufechafrmVendasConferenciaVertical'),
    )
    carregaCarrinho(tipoConfVertical)
  },
  onCancel: fechafrmVendasConferenciaVertical,
})

export function chamaFormConferenciaComanda(tipo = ehBalcao() ? 0 : 1): void {
  tipoConfVertical = tipo
  showForm(frmVendasConferenciaVertical)
}

export function clickMenufechafrmVendasConferenciaVertical(): void {
  if (verificaClick()) fechafrmVendasConferenciaVertical()
}

/** Goes back to the menu; the sale stays as it is. */
export function fechafrmVendasConferenciaVertical(): void {
  mantemTelaVertical()
  showForm(frmVendasVertical)
}
