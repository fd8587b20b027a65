// "Relatórios": the reports that a cash register offers.

import { chamaListaModal } from '../ui/dialogs/list-dialog'
import { listKind } from '../ui/dialogs/list-kinds'
import { verificaAcessoRelatorio1 } from './drivers'
import { verificaAcessoRelatorio2 } from './promoters'

const jsonRelatorios = [
  { Nome: 'Mapa Entregadores', open: () => verificaAcessoRelatorio1() },
  { Nome: 'Comissão Promoters', open: () => verificaAcessoRelatorio2() },
]

listKind('selecionaRelatorio', { rows: () => jsonRelatorios })

export const clickChamaRelatorios = (): void => chamaListaModal('selecionaRelatorio', 'Relatórios')

export const selecionaRelatorio = (it: number): void => jsonRelatorios[it]!.open()
