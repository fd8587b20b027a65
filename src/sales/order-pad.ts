// The sales screen of an order pad, for one hand: the menu, and the last item and the total at its foot.
import './order-pad.css'
import menu from 'lucide-static/icons/menu.svg'
import { emPagamento } from '../checkout/open'
import { callLater } from '../core/later'
import { formataValor } from '../core/money'
import { ehBalcao, ehEntrega, ehMesaCartao } from '../core/state'
import { store, stored } from '../core/storage'
import { state as delivery } from '../delivery/state'
import { retMesaAtual } from '../tables/account'
import { montaHeader1LinhaPadrao } from '../ui/builders'
import { control, form, isShown } from '../ui/form'
import { action, draw, html } from '../ui/html'
import { verificaClick } from '../ui/touch'
import { carregabtVendasRodape } from './bars'
import { JCarrinho } from './cart'
import { carregaCarrinho } from './cart-list'
import { atualizaBotoesMenuTelaVendas } from './mode-bar'
import { menuPlaceVertical } from './products'
import { iniciarfrmVendas } from './screen'
import { state } from './state'

export const frmVendasVertical = form({
  id: 'frmVendasVertical',
  layout: () => html`
    <header id="hbVendasVertical"></header>
    <main>${menuPlaceVertical()}</main>
    <aside id="PanelVendasVertical" hidden></aside>
    <button type="button" id="lblVendasVerticalResumo" ${action('chamaFormConferenciaComanda')}></button>
    <footer id="btVendasRodapeVertical" class="buttons"></footer>
    <p id="ftbVendasVerticalOperador" class="elipse"></p>`,
  onShow: startOrderPad,
})

let NoLoadVert = false
/** The order pad comes back from the review as it was left. */
export function mantemTelaVertical(): void {
  NoLoadVert = true
}

function startOrderPad(): void {
  const asItWas = NoLoadVert
  NoLoadVert = false
  if (asItWas) return
  // Nothing is delivered from an order pad.
  if (ehEntrega()) store('telaVenda', 3)
  iniciarfrmVendas()
}

/** Draws what depends on whom the sale is for: the order pad's header, the cart and the bars. */
export function montaTelaVenda(): void {
  const account = retMesaAtual()
  if (ehBalcao()) drawHeader('Balcão')
  else if (ehMesaCartao()) drawHeader(account > 0 ? `#${account}` : '', 'ClickChamaTecladoTrocaMesa')
  const missing = ehMesaCartao()
    ? account <= 0 && stored('modoBalanca') !== '1'
    : ehEntrega() && delivery.indiceClienteSelecionado < 0
  const selling = isShown(frmVendasVertical) || isShown({ id: 'frmVendas' })
  if (selling && (missing || stored('TipoOperacaoTeclado') === '1')) callLater('chamaTecladoNumerico')
  carregaCarrinho()
  atualizaBotoesMenuTelaVendas()
  carregabtVendasRodape()
}

const drawHeader = (title: string, switches: 'ClickChamaTecladoTrocaMesa' | '' = ''): void =>
  draw(
    control('hbVendasVertical'),
    montaHeader1LinhaPadrao(
      menu,
      title,
      switches,
      'imagens/transfer-6.png',
      'ClickMenuVertical',
      'Trocar de mesa ou cartão',
    ),
  )

export function ClickChamaTecladoTrocaMesa(): void {
  if (verificaClick() && retMesaAtual() > 0) callLater('chamaTecladoTrocaMesa')
}

export function ClickMenuVertical(): void {
  if (!emPagamento()) callLater('montaMenu')
}

/** Shows the item sold last and the total, so that nobody has to open the review to see them. */
export function atualizaResumoVertical(): void {
  const last = JCarrinho.at(-1)
  draw(
    control('lblVendasVerticalResumo'),
    last
      ? html`<span class="grow elipse">${String(last.Qtde).replace('.', ',')} × ${last.Nome}</span>
          <b class="total">${formataValor(state.totalContaGeral - state.totalParcial)}</b>`
      : html`<span class="hint">Nenhum item</span>`,
  )
}
