// One item as the sale shows it: in the cart, among the items already sent, and as a part of an item that is still
// being put together.
import './item-row.css'
import { quantidadeDoItem } from '../../catalogue/items'
import { emPagamento } from '../../checkout/open'
import { formataDataHoraTexto } from '../../core/dates'
import { jsonOperadores } from '../../core/downloaded/records'
import { formataValor } from '../../core/money'
import { ehCartao, ehMesaCartao } from '../../core/state'
import { stored } from '../../core/storage'
import { capitalize } from '../../core/text'
import { ehSC } from '../../fiscal/rules'
import { sign } from '../../ui/builders'
import { colour } from '../../ui/colours'
import { html, type Markup } from '../../ui/html'
import { counterAccount } from '../account'

interface ItemLista {
  nome: string
  /** Several entries are separated by commas, here and in the note. */
  Adicionais: string
  Obs: string
  qtde: number
  unidade: string
  valorUnitario: number
  /** What the menu asks for it, where a guest's phone told a lower price. */
  valorCardapio?: number | undefined
  valorTotal: number
  /** Hours and minutes. */
  horario: string
  atendente: string
  /** Whether it bears the service charge. */
  comServico: boolean
  /** The colour of its subgroup. */
  corGrupo?: string
  /** Above 0: a part of an item. */
  IDFracao?: number
  IDPromoter?: number

  /** Already on the server, and whether it was printed where it is made. */
  impresso?: boolean
  ImprimiuNoPedido?: boolean
  QtdeCancelada?: number
  /** The customer of an online order. */
  NomeZavimo?: string
  /** The table where the holder of the card sits. */
  naMesa?: number
  /** Where the item is now, and where it was ordered. */
  Mesa?: number
  MesaOriginal?: number

  /** A part that can still be taken out of the item that is being put together. */
  fracaoEmAndamento?: boolean
}

/** What of the screen an item's row depends on. */
export const surroundings = (): readonly unknown[] => [stored('telaVenda'), emPagamento(), ehSC()]

const entries = (text: string): string[] =>
  text
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean)

function quantity({ qtde, QtdeCancelada = 0, IDFracao = 0, fracaoEmAndamento }: ItemLista): string {
  const shown = qtde > 0 ? qtde : QtdeCancelada
  return quantidadeDoItem(shown, IDFracao > 0 || Boolean(fracaoEmAndamento))
}

function origin({ Mesa, MesaOriginal }: ItemLista): string {
  if (Mesa === undefined || MesaOriginal === undefined || Mesa === MesaOriginal) return ''
  if (MesaOriginal === counterAccount) return 'Transf. do BALCÃO'
  return `Transf. ${ehCartao() ? 'do Cartão' : 'da Mesa'} ${MesaOriginal}`
}

/** An item as one element; `touch` is the button that does something with it. */
export function listaItemCarrinho(item: ItemLista, touch?: Markup): Markup {
  const atTable = ehMesaCartao()
  const showsPrices = !ehSC() || emPagamento()
  const promoter = atTable && jsonOperadores.find(({ ID }) => ID === item.IDPromoter)?.Nome
  const transferred = atTable && origin(item)
  const state = item.fracaoEmAndamento ? 'part' : item.impresso ? 'sent' : ''
  return html`<li class="item ${state} ${item.qtde > 0 ? '' : 'cancelled'}" style="--group: ${colour(item.corGrupo, 'blue')}">
    <b class="quantity">${quantity(item)}</b>
    <div>
      <strong>${capitalize(item.nome)}</strong>
      ${entries(item.Adicionais).map((entry) => html`<p>${entry}</p>`)}
      ${entries(item.Obs).map((entry) => html`<p class="note">${sign('bell')}${entry.toLowerCase()}</p>`)}
    </div>
    <b class="amount">${showsPrices && formataValor(item.valorTotal)}</b>
    <p class="detail">
      ${sign(item.impresso && item.ImprimiuNoPedido !== false ? 'printed' : 'not-printed')}
      <span>${item.unidade} ${showsPrices && formataValor(item.valorUnitario)}</span>
      ${item.valorCardapio !== undefined && html`<b class="cheaper">Cardápio ${formataValor(item.valorCardapio)}</b>`}
      ${item.horario && html`<span>${sign('clock')}${formataDataHoraTexto(item.horario)}</span>`}
      ${!!item.naMesa && html`<span>${sign('chair')}${item.naMesa}</span>`}
      ${atTable && (item.comServico ? html`<span>${sign('attendant')}${item.atendente}</span>` : html`<s>${sign('no-service')}${item.atendente}</s>`)}
      ${promoter && html`<span>${sign('promoter')}${promoter}</span>`}
      ${item.NomeZavimo && html`<span>${sign('phone')}${capitalize(item.NomeZavimo)}</span>`}
      ${transferred && html`<span class="transferred">${sign('transfer')}${transferred}</span>`}
    </p>
    ${touch}
  </li>`
}
