// The ways of paying that the venue offers, each a button in its own colours with the code that a keyboard types.
import { tiposPagamento } from '../../core/downloaded/payment-kinds'
import './forms.css'
import { jsonFormasDePagamento } from '../../core/downloaded/records'
import { coloured } from '../../ui/colours'
import { fitted } from '../../ui/fitted'
import { action, html, type Markup } from '../../ui/html'
import { carregaListaJson, list } from '../../ui/lists/lists'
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
export function tiposOcultos(): number[] {
  const { cortesia, online, assinada } = tiposPagamento
  if (state.emCredAssinada) return [online, assinada]
  return state.emRepique ? [cortesia, online, assinada] : []
}

/** The forms that may be paid in now, by position. */
export function formasOferecidas(): number[] {
  const hidden = tiposOcultos()
  return jsonFormasDePagamento.flatMap(({ Visivel, Tipo }, it) =>
    Visivel && !hidden.includes(Tipo) ? it : [],
  )
}

export const carregaFormasPagamento = (): void => carregaListaJson(formasPagamento, formasOferecidas())
