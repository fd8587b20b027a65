// The ways of paying that the venue offers, each a button in its own colours with the code that a keyboard types.
import cross from 'lucide-static/icons/circle-x.svg'
import { tiposPagamento } from '../../core/downloaded/payment-kinds'
import './forms.css'
import { jsonFormasDePagamento } from '../../core/downloaded/records'
import { coloured } from '../../ui/colours'
import { fitted } from '../../ui/fitted'
import { action, html, type Markup } from '../../ui/html'
import { atualizaLista, carregaListaJson, list } from '../../ui/lists/lists'
import { badge } from '../../ui/parts'
import { carregaformasPgtoPrincipais } from '../pad/views'
import { state } from '../state'

/** The form whose last charge brought no money, by position, until the next try. */
let naoPassou = -1

export const tipoQueNaoPassou = (): number | undefined => jsonFormasDePagamento[naoPassou]?.Tipo

/** What a button says below its name after a charge that brought no money. */
export const marcaNaoPassou = html`<span class="declined" aria-hidden="true">${badge('danger', cross, 'Não passou')}</span>`

function botaoformaPagamento(it: number): Markup {
  const { Nome, IDExterno, CorBotao, CorFonte } = jsonFormasDePagamento[it]!
  const failed = it === naoPassou
  return html`<button type="button" ${coloured(CorBotao, CorFonte, 'cell way')} ${action('selecionaFormaPagamento', it)}
    ${failed && html`aria-description="Não passou"`}>
    ${fitted(Nome, 2)}${failed && marcaNaoPassou}<small aria-hidden="true">${IDExterno}</small>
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

export function carregaFormasPagamento(): void {
  naoPassou = -1
  carregaListaJson(formasPagamento, formasOferecidas())
}

/** Marks the form of a charge that brought no money; without one, the next try begins. */
export function marcaFormaPagamento(it = -1): void {
  if (it === naoPassou) return
  naoPassou = it
  atualizaLista(formasPagamento)
  carregaformasPgtoPrincipais()
}
