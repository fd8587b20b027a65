// What an order pad is about to send, or the whole bill, as a list with its total.
import './review.css'
import { ehBalcao, ehCartao, ehMesaCartao } from '../../core/state'
import { desisteFechamento } from '../../tables/bill/entry'
import { checkBillKey } from '../../tables/bill/print'
import { aposAbrir } from '../../tables/opening/opening'
import { montaHeader1LinhaPadrao } from '../../ui/builders'
import { control, form, isShown, showForm } from '../../ui/form'
import { draw, html } from '../../ui/html'
import { jsonMesaMovimentacao, retMesaAtual } from '../account'
import { TemVendasCarrinho } from '../cart'
import { chamaTecladoTrocaMesa } from '../entry/keypad-entry'
import { carregaCarrinho } from '../panels/cart-list'
import { carregabtVendasRodape } from './bars'
import { frmVendasVertical, mantemTelaVertical, nomeDeQuemConsome } from './order-pad'

/** 0: the bill, or an order at the counter. 1: the new items alone, before they are sent. */
let tipoConfVertical = 1

export const frmVendasConferenciaVertical = form({
  id: 'frmVendasConferenciaVertical',
  layout: () => html`
    <header id="hbVendasConferenciaVertical"></header>
    <main>
      <ol id="lblVendasConferenciaVertical" class="cart scroll"></ol>
      <ol id="GridVendasConferenciaVertical" class="cart scroll"></ol>
    </main>
    <div id="lblVendasConferenciaVerticalTotalTotal" role="status"></div>
    <footer id="btVendasConferenciaVertical" class="buttons"></footer>`,
  onShow: () => {
    const title = tipoConfVertical === 0 ? 'Conta' : 'Conferência'
    const account =
      ehMesaCartao() && `${ehCartao() ? ' cartão' : ''} #${retMesaAtual()} ${nomeDeQuemConsome()}`.trimEnd()
    draw(
      control('hbVendasConferenciaVertical'),
      montaHeader1LinhaPadrao('', [title, account], 'fechafrmVendasConferenciaVertical'),
    )
    carregaCarrinho()
    carregabtVendasRodape()
  },
  onHide: () => desisteFechamento(),
  onCancel: fechafrmVendasConferenciaVertical,
  keys: () => [checkBillKey()],
})

/** Whether the screen lists what is about to be sent, and nothing else. */
export const confereSoNovos = (): boolean => tipoConfVertical === 1 && isShown(frmVendasConferenciaVertical)

export function chamaFormConferenciaComanda(tipo = ehBalcao() || !TemVendasCarrinho() ? 0 : 1): void {
  tipoConfVertical = tipo
  showForm(frmVendasConferenciaVertical)
}

/** Goes back to the menu; the sale stays as it is. */
export function fechafrmVendasConferenciaVertical(): void {
  mantemTelaVertical()
  showForm(frmVendasVertical)
}

/** A counter sale whose last item was taken out has nothing left to review. */
export function fechaConferenciaVazia(): void {
  const isEmpty = ehBalcao() && !TemVendasCarrinho() && !jsonMesaMovimentacao().length
  if (isEmpty && isShown(frmVendasConferenciaVertical)) fechafrmVendasConferenciaVertical()
}

/** "Mesa" and "Cartão": the order goes to another account than the one that it was taken for. */
export async function clickVerificaChamaCameraleBarrasMesaCartao(): Promise<void> {
  fechafrmVendasConferenciaVertical()
  await chamaTecladoTrocaMesa(aposAbrir.levaPedido)
}
