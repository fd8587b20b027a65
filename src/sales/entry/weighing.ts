// The scale mode: at a buffet one product stays chosen, and guests pass their cards by a reader that types the numbers.
import { ehMesaCartao } from '../../core/state'
import { store, stored } from '../../core/storage'
import { retornaStatusMesa } from '../../tables/opening/opening'
import { Toast } from '../../ui/toast'
import { state } from '../state'

export const emModoBalanca = (): boolean => ehMesaCartao() && stored('modoBalanca') === '1'

/** Sells the chosen product to the card that was read. Readers put signs around its number. */
export function vendeItemBalanca(lido: string): void {
  const cartao = lido.replace(/\D/g, '')
  if (!cartao) return
  if (state.indiceProdutoBalancaselecionado < 0) Toast('Selecione um produto primeiro')
  else {
    store('MesaAtualProvisoria', cartao)
    retornaStatusMesa(1)
  }
}
