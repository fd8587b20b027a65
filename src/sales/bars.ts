// The bars of buttons below the sale: what can be done with it next.

import check from 'lucide-static/icons/check.svg'
import review from 'lucide-static/icons/list-checks.svg'
import send from 'lucide-static/icons/send.svg'
import close from 'lucide-static/icons/x.svg'
import { emPagamento } from '../checkout/open'
import { ehBalcao, ehEntrega, ehMesaCartao } from '../core/state'
import { state as delivery } from '../delivery/state'
import { mapaAberto, retMesaAtual } from '../tables/account'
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

const select = (): Markup =>
  html`<button type="button" class="primary" ${action('ClickSelecionaMesaMapaFinal')}>${glyph(check)}Selecionar</button>`
const sendOrder = (): Markup =>
  html`<button type="button" class="primary" ${action('clickFinalizaVendaMesa')}>${glyph(send)}Enviar</button>`

function saleButtons(): Markup[] {
  const entered = TemVendasCarrinho()
  const inService = ehEntrega() ? delivery.indiceClienteSelecionado >= 0 : retMesaAtual() > 0
  return [
    ...(entered || inService ? [leave()] : []),
    ...(entered && ehComanda() ? [goOn()] : []),
    ...(entered && ehMesaCartao() && !ehComanda() ? [sendOrder()] : []),
  ]
}

/** Draws the bar of the sales screens, or of the map. It is empty while there is nothing to do, and during a payment. */
export function carregabtVendasRodape(): void {
  const onMap = retMesaAtual() > 0 ? [select()] : []
  const buttons = emPagamento() ? [] : mapaAberto() ? onMap : saleButtons()
  const bars = mapaAberto() ? ['btVendasRodapeMapa'] : ['btVendasRodape', 'btVendasRodapeVertical']
  for (const bar of bars) drawChanges(control(bar), buttons)
}
