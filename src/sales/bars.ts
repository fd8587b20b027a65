// The bars of buttons below the sale: what can be done with it next.

import review from 'lucide-static/icons/list-checks.svg'
import close from 'lucide-static/icons/x.svg'
import { emPagamento } from '../checkout/open'
import { ehBalcao, ehEntrega } from '../core/state'
import { state as delivery } from '../delivery/state'
import { retMesaAtual } from '../tables/account'
import { ehComanda } from '../terminal/kinds'
import { glyph } from '../ui/builders'
import { drawChanges } from '../ui/changes'
import { control } from '../ui/form'
import { action, html, type Markup } from '../ui/html'
import { TemVendasCarrinho } from './modes'

const leave = (): Markup =>
  html`<button type="button" class="danger" ${action('ClickcancelaOperacaoAtual')}>${glyph(close)}Sair</button>`
const goOn = (): Markup =>
  html`<button type="button" class="primary" ${action('chamaFormConferenciaComanda', ehBalcao() ? 0 : 1)}>${glyph(review)}Conferência</button>`

/** Draws the bar of the sales screens. It is empty while there is nothing to do, and during a payment. */
export function carregabtVendasRodape(): void {
  const entered = TemVendasCarrinho()
  const inService = ehEntrega() ? delivery.indiceClienteSelecionado >= 0 : retMesaAtual() > 0
  const buttons = emPagamento()
    ? []
    : [...(entered || inService ? [leave()] : []), ...(entered && ehComanda() ? [goOn()] : [])]
  for (const bar of ['btVendasRodape', 'btVendasRodapeVertical']) drawChanges(control(bar), buttons)
}
