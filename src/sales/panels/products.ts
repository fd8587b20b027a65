// The menu on the sales screen: a button for each group, and the products of the group chosen or of what is searched.
import './products.css'
import { botaoVenda } from '../../catalogue/button'
import { contextoDeVenda } from '../../catalogue/combos'
import { finder, isOffered } from '../../catalogue/find'
import { ProdutoemPromo, runningPromotions } from '../../catalogue/promotions'
import { jsonProdutos, jsonSubgrupos, type Subgrupo } from '../../core/downloaded/records'
import { jsonConfiguracoesTerminal } from '../../core/downloaded/settings'
import { ehComanda, ehPDV } from '../../core/downloaded/terminal-kind'
import { coloured } from '../../ui/colours'
import { fitted } from '../../ui/fitted'
import { action, html, type Markup } from '../../ui/html'
import { atualizaLista, carregaListaJson, focoLista, type List, list, listLayout } from '../../ui/lists/lists'
import { emModoBalanca } from '../scales/mode'
import { state } from '../state'
import { followTyping, leaveSearch, searchField } from './product-search'

const groupButtons = {
  label: 'Grupos',
  look: 'cells',
  groups: true,
  cell: botaoVendaSubGrupo,
  bySetting: true,
} as const
/** Few products get large buttons. What is searched for keeps one size while it is typed. */
function productColumns(products: number): number | undefined {
  const large = bySearch ? 4 : Math.max(3, Math.ceil(products / 3))
  return large > 4 ? undefined : large
}
const productButtons = {
  label: 'Produtos',
  look: 'cells',
  cell: productButton,
  columns: productColumns,
  bySetting: true,
  empty: 'Nenhum produto',
} as const

// Lists of positions in `jsonSubgrupos` and `jsonProdutos`.
const groups = list<number>({
  ...groupButtons,
  touch: 'lblVendasSubgrupos',
  grid: 'GridVendasSubgrupos',
  arrows: { up: 'lblBtSubgrupoSubir', down: 'lblBtSubgrupoDescer', step: 68 },
})
const products = list<number>({
  ...productButtons,
  touch: 'lblVendasProdutos',
  grid: 'GridVendasProdutos',
  arrows: { up: 'lblBtProdutosSubir', down: 'lblBtProdutosDescer', step: 124 },
})
const groupsVertical = list<number>({ ...groupButtons, touch: 'lblVendasSubgruposVertical' })
const productsVertical = list<number>({ ...productButtons, touch: 'lblVendasProdutosVertical' })

const groupList = (): List<number> => (ehComanda() ? groupsVertical : groups)
const productList = (): List<number> => (ehComanda() ? productsVertical : products)

/** The menu on the cashier screen. */
export const menuPlace = (): Markup =>
  html`<section class="menu" aria-label="Cardápio">${searchField()}${listLayout(products)}${listLayout(groups)}</section>`

/** The menu on the order pad. */
export const menuPlaceVertical = (): Markup =>
  html`<section class="menu" aria-label="Cardápio">${listLayout(groupsVertical)}${listLayout(productsVertical)}</section>`

/** The group whose products showed last; −1 before the first one. */
export let ultimoSubgrupoSelecionado = -1
/** The products that show, before it is asked which of them are on sale: those of a group, or those found. */
let looked: readonly number[] = []
let bySearch = false

function botaoVendaSubGrupo(it: number): Markup {
  const { Nome, CorBotao, CorFonte } = jsonSubgrupos[it]!
  return html`<button type="button" ${coloured(CorBotao, CorFonte, 'cell group')}
    aria-pressed="${String(it === ultimoSubgrupoSelecionado)}" ${action('ClickCarregaProdutos', it)}>${fitted(Nome, 2)}</button>`
}

function productButton(it: number): Markup {
  const emPromo = ProdutoemPromo(it, contextoDeVenda(it))
  const weighing = it === state.indiceProdutoBalancaselecionado && emModoBalanca()
  return weighing ? botaoVenda(it, emPromo, 'white', 'black') : botaoVenda(it, emPromo)
}

/** The positions of a group's products. */
function positionsOf({ indiceInicio, indiceFim }: Subgrupo): number[] {
  const end = Math.min(Math.max(indiceFim, indiceInicio + 1), jsonProdutos.length)
  if (indiceInicio < 0 || end <= indiceInicio) return []
  return Array.from({ length: end - indiceInicio }, (_, index) => indiceInicio + index)
}

/** Whether a product is sold at this kind of terminal. */
const isSoldHere = (it: number): boolean => isOffered(jsonProdutos[it]!, ehPDV())
/** Whether it is on sale at this moment. */
const isOnSale = (it: number): boolean =>
  isSoldHere(it) && (!jsonProdutos[it]!.ApenasPromo || ProdutoemPromo(it, contextoDeVenda(it)) !== -1)

/** Draws the groups that hold something sold here. */
function carregaSubgrupos(): void {
  const { Fonte = 0 } = jsonConfiguracoesTerminal
  const size = Fonte > 0 ? `${Fonte}px` : ''
  for (const menu of document.querySelectorAll<HTMLElement>('.menu')) menu.style.fontSize = size
  const hasButton = (group: Subgrupo) => group.ExibirVenda && positionsOf(group).some(isSoldHere)
  carregaListaJson(
    groupList(),
    [...jsonSubgrupos.keys()].filter((it) => hasButton(jsonSubgrupos[it]!)),
  )
}

/**
 * Shows products: those of a group, by its position, or with a `#` before it what a text finds. A `#` alone brings the
 * last group back.
 */
export function carregaProdutos(grupo: number | string): void {
  const text = typeof grupo === 'string' ? grupo.replaceAll('#', '').trim() : ''
  bySearch = text !== ''
  if (bySearch) {
    const found = finder(text)
    looked = [...jsonProdutos.keys()].filter(found)
  } else {
    if (typeof grupo === 'number') ultimoSubgrupoSelecionado = grupo
    const group = jsonSubgrupos[ultimoSubgrupoSelecionado]
    looked = group ? positionsOf(group) : []
    leaveSearch()
    atualizaLista(groupList())
  }
  carregaListaJson(productList(), looked.filter(isOnSale))
  noteOnlyOne()
  followPromotions()
}

/** Shows the group of a product, by its position. */
export function mostraGrupoDe(it: number): void {
  const grupo = jsonSubgrupos.findIndex(({ ID }) => ID === jsonProdutos[it]!.IDSubgrupo)
  if (grupo < 0) return
  carregaProdutos(grupo)
  // On a phone the groups stand in one line, and it may lie further along.
  for (const chosen of document.querySelectorAll('.menu .group[aria-pressed="true"]'))
    chosen.scrollIntoView?.({ block: 'nearest', inline: 'nearest' })
}

/** Puts the focus on the first of several products. Whether there are several. */
export function focaProdutosAchados(): boolean {
  const list = productList()
  const several = list.records.length > 1
  if (several) focoLista(list)
  return several
}

/** Draws the same products again, after something about them has changed. */
export function atualizaProdutos(): void {
  atualizaLista(productList(), looked.filter(isOnSale))
  noteOnlyOne()
}

/** A search that leaves one product chooses it: Enter sells it. */
function noteOnlyOne(): void {
  const { records } = productList()
  state.indiceProdutosSelecionado = records.length === 1 ? records[0]! : -1
}

let nextMinute: ReturnType<typeof setTimeout> | undefined

/** Keeps the prices right when a promotion begins or ends, also behind another screen: the menu comes back as it is. */
function followPromotions(): void {
  const before = runningPromotions()
  clearTimeout(nextMinute)
  nextMinute = setTimeout(
    () => {
      if (runningPromotions() !== before) atualizaProdutos()
      followPromotions()
    },
    60_000 - (Date.now() % 60_000),
  )
}

export const ClickCarregaProdutos = (it: number): void => carregaProdutos(it)

/** Shows the first group with products, unless a group has shown before. */
function carregaPrimeiroSubgrupoComItens(): void {
  if (!jsonSubgrupos[ultimoSubgrupoSelecionado] && groupList().records.length)
    carregaProdutos(groupList().records[0]!)
}

/** Draws the menu as it was left. */
export function carregaDefaultTelaVendas(): void {
  followTyping()
  carregaSubgrupos()
  if (jsonSubgrupos[ultimoSubgrupoSelecionado]) carregaProdutos(ultimoSubgrupoSelecionado)
  else carregaPrimeiroSubgrupoComItens()
}
