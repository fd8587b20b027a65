// The ways of paying that the venue offers, each a button in its own colours with the code that a keyboard types.
import { tiposPagamento } from '../../core/downloaded/payment-kinds'
import './forms.css'
import { jsonFormasDePagamento } from '../../core/downloaded/records'
import { coloured } from '../../ui/colours'
import { fitted } from '../../ui/fitted'
import { action, html, type Markup } from '../../ui/html'
import { carregaListaJson, list } from '../../ui/lists'
import { state } from '../state'

function botaoformaPagamento(it: number): Markup {
  const { Nome, IDExterno, CorBotao, CorFonte } = jsonFormasDePagamento[it]!
  return html`<button type="button" ${coloured(CorBotao, CorFonte, 'cell way')} ${action('selecionaFormaPagamento', it)}>
    ${fitted(Nome, 2)}<small aria-hidden="true">${IDExterno}</small>
  </button>`
}

export const formasPagamento = list<number>({
  label: 'Formas de pagamento',
  touch: 'htmlPagamentoFormasPagamento',
  grid: 'GridPagamentoFormasPagamento',
  look: 'cells',
  cell: botaoformaPagamento,
})

/** Online payments, courtesies and house accounts pay no tip; into a house account money is paid, or a courtesy. */
function leftOut(): number[] {
  const { cortesia, online, assinada } = tiposPagamento
  if (state.emCredAssinada) return [online, assinada]
  return state.emRepique ? [cortesia, online, assinada] : []
}

export function carregaFormasPagamento(): void {
  const hidden = leftOut()
  const offered = [...jsonFormasDePagamento.entries()].filter(
    ([, { Visivel, Tipo }]) => Visivel && !hidden.includes(Tipo),
  )
  carregaListaJson(
    formasPagamento,
    offered.map(([it]) => it),
  )
}
