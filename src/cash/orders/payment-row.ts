// A payment of an order that was paid.
import { iconeDoTipo } from '../../checkout/payment-icons'
import { formataValor } from '../../core/money'
import { glyph } from '../../ui/builders'
import { html, type Markup } from '../../ui/html'
import type { PagamentoEmAberto } from './state'

export const listaPagamentoPedidoSelecionado = ({
  Nome,
  Valor,
  TipoFormaPagamento,
}: PagamentoEmAberto): Markup =>
  html`<li class="recorded-payment">
    ${glyph(iconeDoTipo(TipoFormaPagamento))}<strong class="grow">${Nome}</strong>
    <b class="figure">R$ ${formataValor(Valor)}</b>
  </li>`
