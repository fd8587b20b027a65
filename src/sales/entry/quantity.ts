// Quantities: the one typed for the next product, what products allow, and how they are written.
import { emPagamento } from '../../checkout/open'
import { jsonProdutos } from '../../core/downloaded/records'
import { converteNumero, fomataValorNumerico, formataValor } from '../../core/money'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { Toast } from '../../ui/toast'
import { focartxtTecladoNumerico } from '../screen/focus'
import { atualizaBotoesMenuTelaVendas } from '../screen/mode-bar'
import { state } from '../state'

const ehQtdeFracao = (qtde: number): boolean => !Number.isInteger(qtde)

/** A quantity as people read it: 2, or 1,500. */
export const textoDaQuantidade = (qtde: number): string =>
  ehQtdeFracao(qtde) ? formataValor(qtde, 0, 3) : String(qtde)

/** The quantity of the next product as its cell shows it: 2 X, or 1,500 X. */
export const carregaLabelQuantidade = (): string => `${textoDaQuantidade(state.qtdeTeclado)} X `

/** Whether a product is sold in smaller numbers than this one. Weights have no limit. */
export function passouQtdeMaximo(it: number, qtde: number): boolean {
  const { QtdeMaximaVenda, Pesavel } = jsonProdutos[it]!
  const most = Math.trunc(QtdeMaximaVenda)
  if (Pesavel === 1 || !(most > 0) || qtde <= most) return false
  Toast(`Permitido máximo ${most} unidades!`)
  return true
}

/** Whether a product is sold in the quantity that was typed. Too many stay to be corrected; a share goes back to one. */
export function aceitaQtdeTeclado(it: number): boolean {
  const { Fracionado } = jsonProdutos[it]!
  if ((Fracionado ?? true) || !ehQtdeFracao(state.qtdeTeclado))
    return !passouQtdeMaximo(it, state.qtdeTeclado)
  Toast('Produto não permite fração')
  state.qtdeTeclado = 1
  atualizaBotoesMenuTelaVendas()
  return false
}

keypadFor({ answer: 'defineVendaQuantidade', title: 'Quantidade', icon: 'calculadora.png' })

/** Asks for the quantity of the next product. */
export function mudaQuantidade(): void {
  if (!emPagamento()) chamaTecladoNumericoModal('defineVendaQuantidade', 'Quantidade')
}

/** Sets the quantity of the next product from what was typed; nothing typed is one. */
export function defineVendaQuantidade(texto: string): void {
  const typed = fomataValorNumerico(converteNumero(texto.trim() || '1'), 3)
  const valid = typed > 0 && typed <= 100_000
  if (!valid) Toast('Qtde Inválida')
  state.qtdeTeclado = valid ? typed : 1
  atualizaBotoesMenuTelaVendas()
  setTimeout(focartxtTecladoNumerico, 5)
}
