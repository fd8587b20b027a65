// The buttons of the tables map: a table, or the card of a guest, with its state, its names and how long it has been
// waiting. A state is told by its colour, by a sign, and in words for those who hear the screen.

import check from 'lucide-static/icons/check-check.svg'
import paying from 'lucide-static/icons/hand-coins.svg'
import typing from 'lucide-static/icons/pencil.svg'
import receipt from 'lucide-static/icons/receipt.svg'
import { jsonConfiguracoes, jsonConfiguracoesTerminal } from '../../core/downloaded/settings'
import { flag, number, optional, type Read, readAll, shape, text } from '../../core/shape'
import { ehCartao } from '../../core/state'
import { glyph, sign } from '../../ui/builders'
import { control } from '../../ui/form'
import { action, html, type Markup, repeats } from '../../ui/html'
import { atualizaLista, list } from '../../ui/lists/lists'
import { state, statusMesa } from '../state'

/** An open table or card; those that are grouped under it stand in its row, separated by `|`. */
const MapaMesa = shape({
  Mesa: number,
  /** 1 in service at a terminal, 2 closed, 3 being paid, anything else open. */
  StatusMesa: number,
  /** How long ago it ordered, as the server says it. */
  TempoSemPedido: text,
  NomeMesa: text,
  NomePromoter: text,
  MesasAgrupadas: text,
  NomeMesasAgrupadas: optional(text),
  NomePromoterAgrupados: optional(text),
  /** Where the holder of the card sits. */
  naMesa: optional(number),
  /** Its printed bill is paid: the guests only leave. Not every server says so. */
  ContaPaga: optional(flag),
})
type MapaMesa = Read<typeof MapaMesa>

/** The open tables and cards, in the order of the server. */
export let jsonMapaMesas: MapaMesa[] = []
export function defineMapaMesas(texto: string): void {
  jsonMapaMesas = readAll(MapaMesa, texto)
}

interface Botao {
  /** The table that a touch chooses: the one that the others are grouped under. */
  row: MapaMesa
  Mesa: number
  nome: string
  promoter: string
}

const parts = (text: string | null | undefined): string[] => (text ? text.split('|') : [])

function buttonsOf(row: MapaMesa): Botao[] {
  const names = parts(row.NomeMesasAgrupadas)
  const promoters = parts(row.NomePromoterAgrupados)
  const grouped = parts(row.MesasAgrupadas).map((Mesa, index) => ({
    row,
    Mesa: Number(Mesa),
    nome: names[index] ?? '',
    promoter: promoters[index] ?? '',
  }))
  return [{ row, Mesa: row.Mesa, nome: row.NomeMesa ?? '', promoter: row.NomePromoter ?? '' }, ...grouped]
}

const states: Record<number, { look: string; text: string; icon: string }> = {
  1: { look: 'in-use', text: 'em uso', icon: typing },
  2: { look: 'closed', text: 'conta fechada', icon: receipt },
  3: { look: 'paying', text: 'em recebimento', icon: paying },
}
const paid = { look: 'paid', text: 'conta paga', icon: check }

function botaoMapa({ row, Mesa, nome, promoter }: Botao): Markup {
  const grouped = Mesa !== row.Mesa
  const chosen = !grouped && Mesa === state.mapaMesaSelecionada
  const isPaid = row.StatusMesa === statusMesa.fechada && row.ContaPaga
  const { look, text, icon } = isPaid
    ? paid
    : (states[row.StatusMesa] ?? { look: 'open', text: 'aberta', icon: '' })
  const seat = Number(row.naMesa) > 0 && jsonConfiguracoes.EntregaNaMesa && ehCartao() && row.naMesa
  const label = [
    Mesa,
    grouped ? `agrupada com ${row.Mesa}` : text,
    nome,
    seat && `na mesa ${seat}`,
    row.TempoSemPedido,
  ]
  return html`<button type="button" class="table ${grouped ? 'grouped' : look}"
    aria-label="${label.filter(Boolean).join(', ')}" aria-pressed="${String(chosen)}" ${action('selecionaMesaMapa', row.Mesa)} ${repeats}>
    <b class="number ${Mesa > 999 && 'long'}">${Mesa}${!grouped && icon && glyph(icon)}</b>
    ${promoter && html`<span class="name elipse">${sign('promoter')}${promoter}</span>`}
    ${nome && html`<span class="name elipse">${sign('person')}${nome}</span>`}
    <span class="foot ${jsonConfiguracoesTerminal.Leiaute === 'VERTICAL' && 'stacked'}">${seat && html`<span>${sign('chair')}${seat}</span>`}<span>${row.TempoSemPedido}${sign('clock')}</span></span>
  </button>`
}

/** Few tables get large buttons; of many, as many stand side by side as a finger can tell apart. */
const columns = (tables: number): number => Math.max(3, Math.ceil(Math.sqrt(tables)))

export const mesas = list<Botao>({
  label: 'Mesas',
  touch: 'htmlMapaMesas',
  grid: 'GridMapaMesas',
  look: 'cells',
  columns,
  bySetting: true,
  empty: 'Nenhuma conta aberta',
  cell: botaoMapa,
})

/** Draws the tables, and counts them. */
export function carregaMapaMesasFinal(): void {
  atualizaLista(mesas, jsonMapaMesas.flatMap(buttonsOf))
  escreveTotalMesas(
    jsonMapaMesas.length,
    jsonMapaMesas.filter(({ StatusMesa }) => StatusMesa === statusMesa.fechada).length,
  )
}

function escreveTotalMesas(total = 0, fechadas = 0): void {
  const what = ehCartao() ? 'Cartões' : 'Mesas'
  control('lblMapaMesasTotal').textContent =
    total > 0 ? `Total de ${what}: ${total} | Fechadas: ${fechadas}` : ''
}
