// The product that a terminal sells on every table or card that is opened on it, without showing the sale.
import { callLater } from '../core/later'
import { iniciaJSON } from '../core/lists'
import { ehCartao, ehMesaCartao } from '../core/state'
import { stored } from '../core/storage'

/** 0: it is sold on the account. 1: it is the ticket of a guest who is registered at the door. */
const kindOf = (): number | undefined =>
  iniciaJSON<{ tipoVendaRapida: number }[]>(stored('jsonVendaRapida'))[0]?.tipoVendaRapida

export const TemVendaRapida = (): boolean => ehMesaCartao() && kindOf() !== undefined
export const TemPortariaVendaRapida = (): boolean => ehCartao() && kindOf() === 1

/** Whether the account that was opened may get the product. */
export let vendaRapidaOK = false

/** Goes on with a quick sale, where the terminal makes them, once an opening has ended well or badly. */
export function continuaVendaRapida(ok: boolean, cartao = 0): void {
  vendaRapidaOK = ok
  if (TemVendaRapida()) callLater('verificaErroVendaRapida', cartao)
}
