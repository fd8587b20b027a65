// What a typed text finds on the menu: a product's code, a part of its name, or a whole barcode.
import { derived } from '../core/derived'
import { jsonProdutos, type Produto } from '../core/downloaded/records'
import { ehNumerico, plain } from '../core/text'
import { retornaIDExternoCodigoBarras } from './codes'

const names = derived(
  () => [jsonProdutos],
  (products) => products.map((product) => plain(product.Nome)),
)

/** Whether a product is on sale at this kind of terminal: at cash registers, or where orders are taken. */
export const isOffered = (product: Produto, register: boolean): boolean =>
  Boolean(product.ExibirCardapio && (register ? product.ExibirVenda : product.ExibirComanda))

/** How products answer to a text. A number is a code; anything else is a part of a name, whatever its case and accents. */
export function finder(text: string): (position: number) => 'code' | 'name' | undefined {
  const typed = plain(text.trim())
  const isNumber = ehNumerico(typed)
  const codes = [retornaIDExternoCodigoBarras(text.trim()), isNumber ? typed : '']
    .filter(Boolean)
    .map((code) => Number.parseInt(code, 10))
  const known = names()
  return (position) => {
    if (codes.includes(Number(jsonProdutos[position]!.IDExterno))) return 'code'
    return !isNumber && known[position]!.includes(typed) ? 'name' : undefined
  }
}

/** Makes what searches look through, so that the first key needn't wait for it. */
export function prepareFinder(): void {
  finder('')
}
