// The picture before a payment that has no button of its own there, by the kind of its form.
import money from 'lucide-static/icons/circle-dollar-sign.svg'
import card from 'lucide-static/icons/credit-card.svg'
import courtesy from 'lucide-static/icons/handshake.svg'
import signed from 'lucide-static/icons/message-square-text.svg'
import cheque from 'lucide-static/icons/ticket-check.svg'
import { tiposPagamento } from '../core/downloaded/payment-kinds'

const icons: readonly [icon: string, kinds: readonly number[]][] = [
  [cheque, [2]],
  [card, [3, 4, 5, 10, 11, 12]],
  [courtesy, [tiposPagamento.cortesia]],
  [signed, [tiposPagamento.assinada]],
]

export const iconeDoTipo = (Tipo: number): string =>
  icons.find(([, kinds]) => kinds.includes(Tipo))?.[0] ?? money
