// What the combo screens work on.

import type { ItemCarrinho } from '../../core/records/items'
import type { ItemEnviado } from '../../tables/state'
import { type ComboMontado, jsonCombosSelecionados, type Nivel } from '../combos'

/** Why the screen is open: to sell a product, to change a line of the cart, or an item that was already sent. */
export type ChamadaCombo =
  | { tipoChamadaCombo: 0 }
  | { tipoChamadaCombo: 1; item: ItemCarrinho }
  | { tipoChamadaCombo: 2; item: ItemEnviado }

export const state = {
  chamada: { tipoChamadaCombo: 0 } as ChamadaCombo,
  /** Positions: in `jsonCombosSelecionados`, and among the levels of that combo. */
  itComboSelecionado: 0,
  itNivelSelecionado: 0,
  /** How many units a touch chooses or takes back. */
  qtdeBotaoCombo: 1,
}

export const comboAtual = (): ComboMontado => jsonCombosSelecionados[state.itComboSelecionado]!
export const nivelAtual = (): Nivel => comboAtual().Niveis[state.itNivelSelecionado]!
