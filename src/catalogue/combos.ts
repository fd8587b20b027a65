// Products that are put together from choices.
import { derived } from '../core/derived'
import { jsonCombos, jsonCombosNiveis, jsonProdutos } from '../core/downloaded/records'

const composed = derived(
  () => [jsonCombos, jsonCombosNiveis],
  (combos, levels) => {
    const withLevels = new Set(levels.map(({ IDCombo }) => IDCombo))
    return new Set(combos.filter(({ IDCombo }) => withLevels.has(IDCombo)).map(({ IDProduto }) => IDProduto))
  },
)

/** Whether a product, by its position, is sold with choices. */
export const temCombo = (it: number): boolean => composed().has(jsonProdutos[it]!.ID)
