// A club's member confirms with his PIN what is put on his table or card.
import { formataValor } from '../../core/money'
import { ehNumerico } from '../../core/text'
import { JCarrinho } from '../../sales/cart'
import { comoEnviada } from '../../sales/sold'
import { totaisDe } from '../../sales/totals'
import { finalizaVendaMesaRetornoPortaria } from '../../tables/order/sending'
import {
  chamaTecladoNumericoModal,
  fechaTecladoModal,
  limpaTelaTecladoNumericoModal,
} from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { Toast } from '../../ui/toast'
import { encerraVendaRapida } from '../cards/quick-sale'
import { cardOf, comClube } from '../state'

export interface Signatario {
  Nome: string
  Senha: string
}

/** Whose PIN is asked for, for how much, and the step that waits for it. */
let waiting: (Signatario & { Valor: number; posSenhaComandaClube: () => unknown }) | undefined

keypadFor({
  answer: 'defineSenhaComandaClube',
  icon: 'usuario_branco.png',
  describe: () => (waiting ? `${waiting.Nome}, R$ ${formataValor(waiting.Valor)}` : ''),
  staysOpen: true,
  onClose() {
    limpaTelaTecladoNumericoModal()
    const gaveUp = waiting?.posSenhaComandaClube === finalizaVendaMesaRetornoPortaria
    waiting = undefined
    if (gaveUp) encerraVendaRapida()
  },
})

/** The last step before an order is sent. */
export function validaClienteComandaClube(): void {
  const { socio, Senha = '' } = comClube() ? cardOf() : {}
  const { subtotal, service } = totaisDe(JCarrinho.map(comoEnviada))
  pedeSenhaClienteComandaClube(
    { Nome: socio?.Nome ?? '', Senha },
    subtotal + service,
    finalizaVendaMesaRetornoPortaria,
  )
}

/** Runs a step once the PIN was typed; at once for a member who has none. */
export function pedeSenhaClienteComandaClube(
  socio: Signatario,
  Valor: number,
  posSenhaComandaClube: () => unknown,
): void {
  if (socio.Senha) {
    waiting = { ...socio, Valor, posSenhaComandaClube }
    chamaTecladoNumericoModal('defineSenhaComandaClube', 'Senha Pedido')
  } else posSenhaComandaClube()
}

/** Zeros before a PIN don't count. */
export function defineSenhaComandaClube(texto: string): unknown {
  const asked = waiting
  limpaTelaTecladoNumericoModal()
  if (!asked || !ehNumerico(texto)) return
  if (Math.trunc(Number(texto)) !== Number(asked.Senha)) return Toast('Acesso Negado!')
  waiting = undefined
  fechaTecladoModal()
  return asked.posSenhaComandaClube()
}
