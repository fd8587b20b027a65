// How those who take cards are named where a payment is given back, and what they allow there.
import { aplicacoes, programaTef } from './kinds'
import { formaDe } from './refund'
import type { Estornavel } from './refunded'

export interface Provider {
  /** In the question on a payment of the sale in hand. */
  label: string
  /** Only the terminal that took a payment of the sale in hand gives it back, unless this is set. */
  anyTerminal?: true
  /** Before the name of a recorded payment, and above the question on it. */
  mark?: string
  title: string
  /** Asks for a plain yes to reverse a recorded payment, in place of a choice of what to do with it. */
  question?: string
  /** Reversing a recorded payment takes the right to it, and a second question. */
  guarded?: true
}

const terminal = (label: string, title: string): Provider => ({ label, title, mark: title, guarded: true })

export const providers: Readonly<Record<number, Provider | undefined>> = {
  [programaTef]: { label: 'TEF', title: 'TEF', mark: 'TEF' },
  [aplicacoes.tef]: { label: 'Tef', title: 'Tef', anyTerminal: true },
  [aplicacoes.tefElgin]: { label: 'Tef Elgin', title: 'Tef Elgin', mark: 'Tef Elgin' },
  [aplicacoes.elginPay]: {
    label: 'ElginPay',
    title: 'ElginPay',
    mark: 'Elgin Pay',
    question: 'Excluir pagamento Elgin Pay?',
    anyTerminal: true,
  },
  [aplicacoes.elginSmartPay]: {
    label: 'Elgin SmartPay',
    title: 'Elgin SmartPay',
    mark: 'Elgin Pay',
    question: 'Excluir pagamento Elgin SmartPay?',
  },
  [aplicacoes.mercadoPagoPoint]: {
    label: 'Mercado Pago',
    title: 'Mercado Pago',
    question: 'Excluir pagamento Mercado Pago?',
    anyTerminal: true,
  },
  [aplicacoes.cielo]: terminal('Cielo Lio', 'Cielo Lio'),
  [aplicacoes.stone]: terminal('Stone', 'Stone'),
  [aplicacoes.rede]: terminal('REDE', 'Rede'),
  [aplicacoes.safra]: terminal('SAFRA', 'Safra'),
  [aplicacoes.pagSeguro]: terminal('Pag Seguro Pax', 'Pag Seguro Pax'),
  [aplicacoes.getNet]: terminal('GetNet', 'GetNet'),
  [aplicacoes.vero]: terminal('POS Vero', 'Vero'),
  [aplicacoes.fiserv]: terminal('POS Fiserv', 'Fiserv'),
  [aplicacoes.ifood]: terminal('POS Maquinona Ifood', 'Maquinona Ifood'),
  [aplicacoes.banese]: terminal('POS Banese', 'Banese'),
}

/** The `IDBandeiraTef` of forms by which a card terminal takes a Pix. */
const bandeiraPix = 51

/** Why a payment can't be given back from here: two acquirers refund a Pix only in their own account. */
export function pixSemEstorno(pagamento: Estornavel): string | undefined {
  const kind = Number(pagamento.IDTipoAplicacao)
  const refuses = kind === aplicacoes.stone || kind === aplicacoes.banese
  if (!refuses || Number(formaDe(pagamento)?.IDBandeiraTef) !== bandeiraPix) return undefined
  const { title } = providers[kind]!
  return `A ${title} ainda não oferece a opção de estorno de Pix diretamente neste aplicativo.\nPara seguir com o estorno, acesse sua Conta ${title}!`
}
