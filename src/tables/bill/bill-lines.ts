// The lines of an account's bill: what was ordered again and again at one price is one of them.
import { niveisDoCombo } from '../../catalogue/items'
import { itensDaMesa } from '../account'
import type { ItemEnviado } from '../state'

/** What separates the attendants of a line, one for each time that it was ordered. */
export const attendantSeparator = '|,|'

/** The lines of a table or card. Shares, weighed items and combos stand by themselves. */
export function montaJsonConta(Mesa: number): ItemEnviado[] {
  const lines: ItemEnviado[] = []
  for (const item of itensDaMesa(Mesa)) {
    const single = item.IDFracao > 0 || item.Pesavel || niveisDoCombo(item)
    const line = single ? undefined : lines.find((line) => takes(line, item))
    if (line) {
      line.Qtde += item.Qtde
      line.AtendenteNome += attendantSeparator + item.AtendenteNome
    } else lines.push({ ...item })
  }
  return lines
}

/** Whether an item belongs to a line. One whose items were all taken back stays as it is. */
const takes = (line: ItemEnviado, item: ItemEnviado): boolean =>
  line.IDProduto === item.IDProduto &&
  line.Preco === item.Preco &&
  line.Servico === item.Servico &&
  line.IDFracao <= 0 &&
  line.Qtde > 0 &&
  !niveisDoCombo(line)
