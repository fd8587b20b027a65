// The cards of a range: how each one stands, and which of them are taken out of use.

import cartoes from 'lucide-static/icons/wallet-cards.svg'
import { rights } from '../../core/downloaded/rights'
import { ChamaServicoAjax } from '../../core/server/link'
import { readAll } from '../../core/shape'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { montaHeader1LinhaPadrao } from '../../ui/builders'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { control, form, hideForm, isShown, showForm } from '../../ui/form'
import {
  atualizaGrade,
  type Column,
  carregaGradeJson,
  escolheLinhas,
  grid,
  gridLayout,
  limpaFiltrosGrade,
} from '../../ui/grid/grid'
import { draw, html } from '../../ui/html'
import { CartaoDaSequencia } from '../state'
import { mudouGerados } from './replies'
import { sequenciaEscolhida } from './screen'

const flag = (title: string, field: 'EmUso' | 'Recebido' | 'Bloqueado'): Column<CartaoDaSequencia> => ({
  title,
  field,
  width: field === 'Bloqueado' ? 80 : 68,
  cell: (card) => (card[field] ? 'SIM' : 'NAO'),
})

/** The card that the question is about. */
let cartao: CartaoDaSequencia

const GrdCartoesGerarCartoes = grid<CartaoDaSequencia>({
  id: 'GrdCartoesGerarCartoes',
  label: 'Cartões da sequência',
  filters: true,
  columns: [
    { title: 'Cartão', field: 'Cartao', width: 92 },
    flag('Uso', 'EmUso'),
    flag('Rec', 'Recebido'),
    flag('Bloq', 'Bloqueado'),
  ],
  look: ({ Bloqueado }) => (Bloqueado ? 'blocked' : ''),
  onOpen(opened) {
    cartao = opened
    perguntaBloquearGeradosCartao()
  },
})

const frmCartoesGerarCartoes = form({
  id: 'frmCartoesGerarCartoes',
  modal: true,
  label: 'Cartões',
  layout: () => html`
    <header id="hbCartoesGerarCartoes"></header>
    <div class="content fill">
      ${gridLayout(GrdCartoesGerarCartoes)}
      <p class="hint">Enter ou dois toques bloqueiam o cartão, ou o desbloqueiam.</p>
    </div>`,
})

export function chamaWSCartoesGerados(): void {
  ChamaServicoAjax('RetornaGeradosCartoes', 'retornachamaWSCartoesGerados', {
    IDGerado: sequenciaEscolhida().ID,
  })
}

export async function retornachamaWSCartoesGerados(texto: string): Promise<void> {
  const jsonGeradosCartoes = readAll(CartaoDaSequencia, texto)
  if (isShown(frmCartoesGerarCartoes)) {
    await atualizaGrade(GrdCartoesGerarCartoes, jsonGeradosCartoes)
    const changed = jsonGeradosCartoes.filter(({ Cartao }) => Cartao === cartao.Cartao)
    return escolheLinhas(GrdCartoesGerarCartoes, changed)
  }
  const { Inicio, Fim } = sequenciaEscolhida()
  draw(
    control('hbCartoesGerarCartoes'),
    montaHeader1LinhaPadrao(cartoes, `Cartões: ${Inicio} a ${Fim}`, 'ClickfecharCartoesGerarCartoes'),
  )
  showForm(frmCartoesGerarCartoes)
  await limpaFiltrosGrade(GrdCartoesGerarCartoes)
  await carregaGradeJson(GrdCartoesGerarCartoes, jsonGeradosCartoes)
}

export function ClickfecharCartoesGerarCartoes(): void {
  hideForm(frmCartoesGerarCartoes)
}

export function perguntaBloquearGeradosCartao(it = indiceUsuarioLogado): void {
  if (!authorised(rights.blockGeneratedCard, 'perguntaBloquearGeradosCartao', it)) return
  const question = `${cartao.Bloqueado ? 'Desbloquear' : 'Bloquear'} cartão (${cartao.Cartao})?`
  chamaMsgDaz(
    'respondeBloquearGeradoCartao',
    question,
    'Sim,Não',
    'Gerar Cartões',
    cartao.Bloqueado ? 'about' : 'takes',
  )
}

const Bloq = { blocks: 1, unblocks: 2 }

export function respondeBloquearGeradoCartao(resposta: string): void {
  if (resposta === 'Não') return
  ChamaServicoAjax('bloqueiaCartaoGerado', 'retornabloqueiaCartaoGerado', {
    IDGerado: sequenciaEscolhida().ID,
    Cartao: cartao.Cartao,
    Bloq: cartao.Bloqueado ? Bloq.unblocks : Bloq.blocks,
  })
}

export function retornabloqueiaCartaoGerado(texto: string): void {
  if (mudouGerados(texto, 'Erro ao bloquear cartão!')) chamaWSCartoesGerados()
}
