// The books of whoever takes cards and Pix, what goes wrong between them and a till, and what a cashier answers who has
// looked there.
import { digitsOf } from '../../src/core/documents'
import { formataValor } from '../../src/core/money'
import { aplicacoes } from '../../src/payments/kinds'
import { cardCharges, changeCharge } from '../../venue/books/payments/card-charges'
import { pixCharges } from '../../venue/books/payments/pix'
import type { RunningVenue } from '../../venue/server/server'
import { detailsOf, type Fault } from '../../venue/server/switches'

/** Who brings a Pix. */
type Provider = 'Shipay' | 'Pix'
/** Whose statement a question sends its reader to. */
const providerIn = (text: string): Provider | undefined =>
  (['Shipay', 'Pix'] as const).find((provider) => text.includes(provider))

/** What a customer has paid and not got back, in the books of whoever took it. */
export interface Standing {
  NSU: string
  /** What a Pix is known by before it has a number. */
  preferenceId?: string
  /** Whose statement shows it; absent for cards. */
  provider?: Provider
  Valor: number
  /** Somebody gives it back at the machine. */
  giveBack: () => unknown
}

export const standing = ({ records }: RunningVenue): Standing[] => [
  ...records
    .find(cardCharges)
    .filter(
      ({ Situacao, SequencialCancelamento }) =>
        (Situacao === 'aprovada' || Situacao === 'confirmada') && !SequencialCancelamento,
    )
    .map(({ NSU, Valor }) => ({
      NSU: String(NSU),
      Valor,
      giveBack: () => changeCharge(records, NSU, { Situacao: 'cancelada' }),
    })),
  ...records
    .find(pixCharges)
    .filter(({ Situacao }) => Situacao === 'paga')
    .map(
      (charge): Standing => ({
        // The wallet's number of it.
        NSU: String(90_000_000 + Number(digitsOf(charge.preferenceId))),
        preferenceId: charge.preferenceId,
        provider: charge.IDTipoAplicacao === aplicacoes.shipay ? 'Shipay' : 'Pix',
        Valor: charge.Valor,
        giveBack: () => records.put(pixCharges, { ...charge, Situacao: 'estornada' as const }),
      }),
    ),
]

/** A payment as a till or the venue holds it. */
export interface Known {
  GUID: string
  Valor?: unknown
  TEFNSU?: unknown
  preferenceId?: unknown
}

/** The charge that a question is about: the one of its number, or else one of its amount that is no `known` payment. */
export function chargeIn(
  text: string,
  charges: readonly Standing[],
  known: readonly Known[],
): Standing | undefined {
  // Below it stand the charges that it isn't about. Those without a number count by somebody's word already.
  const [question = '', ...others] = text.split(
    /(?=A maquininha respondeu|Já na conta|Já cobrado|Também sem resposta)/,
  )
  const provider = providerIn(question)
  const vouched = others.filter(
    (other) => other.startsWith('Já') && !other.includes('NSU') && providerIn(other) === provider,
  ).length
  // The number of another amount may be another acquirer's.
  const isKnown = ({ NSU, preferenceId, Valor }: Standing) =>
    known.some(
      (payment) =>
        Number(payment.Valor) === Valor &&
        [payment.TEFNSU, payment.preferenceId].map(String).includes(preferenceId ?? NSU),
    )
  const [, number] = /NSU (\d+)/.exec(question) ?? []
  const isMeant = (charge: Standing) =>
    number ? charge.NSU === number : provider === charge.provider && !isKnown(charge)
  const isAsked = ({ Valor }: Standing) => question.includes(`R$ ${formataValor(Valor)}`)
  return charges.filter((charge) => isAsked(charge) && isMeant(charge))[vouched]
}

/** What is asked of a person, since no device can tell. */
export const truths = /Foi cobrado|Foi estornado/

/** The truth about a charge. What can't be given back from here, somebody `mayGiveBack` at the machine. */
export function truth(
  options: readonly string[],
  charge: Standing | undefined,
  mayGiveBack: boolean,
): string {
  if (options.join().includes('Foi cobrado')) return charge ? 'Foi cobrado' : 'Não foi'
  if (charge && !mayGiveBack) return 'Não foi'
  charge?.giveBack()
  return 'Foi estornado'
}

const readingError = {
  automacao_coleta_sequencial: 1,
  automacao_coleta_retorno: 9,
  automacao_coleta_mensagem: 'Erro de leitura',
}
const late = { late: 20_000 }
const line = ['lose', 'drop', 'twice', 'break', late] as const

/** How each peer can be rough, by its steps. */
const mishaps: Record<string, readonly (readonly [step: string, ...faults: Fault[]])[]> = {
  'TEF crédito': [
    ['TEF vender', ...line, 'unnumbered', { says: readingError }],
    ['TEF confirmar', 'lose', 'unnumbered', 'break', { refuse: 'Transação inexistente' }],
    ['TEF desfazer', 'lose', 'unnumbered', { refuse: 'Transação inexistente' }],
    ['TEF cancelar', 'lose', 'twice', 'unnumbered', { refuse: 'Fora do prazo' }],
    ['TEF iniciar', ...line],
  ],
  'TEF Elgin PC': [
    ['Hub InserirRequisicao', 'lose', 'drop', { refuse: 'Sem pinpad' }, late],
    ['Hub RetornaStatusVendaPOS', 'lose', 'twice', 'stale', late],
  ],
  ElginPay: [
    ['vendeElginPay', 'lose', 'drop', 'break', { late: 200_000 }, { refuse: 'Sem rede' }],
    ['cancelamentoElginPay', 'lose', { refuse: 'Sem rede' }],
  ],
  // This one may take its time: a cashier waits the longest for it.
  Point: [
    ['vendeTefMP', 'twice', { late: 40_000 }, { refuse: 'Sem rede' }],
    ['cancelamentoTefMP', 'lose', { refuse: 'Sem rede' }],
  ],
  'Pix QR Code': [
    ['registraMercadoPagoMesa', 'lose', 'drop'],
    ['consultaMercadoPagoMesa', ...line],
    ['cancelaMercadoPagoMesa', 'lose', 'drop'],
    ['chamaExtornaMercadoPagoMesa', 'lose', 'drop'],
  ],
  'Pix Shipay': [['consultaMercadoPagoMesa', ...line]],
}

export const integratedForms = Object.keys(mishaps)

/** Whether a cashier waits for minutes. */
const isSlow = (fault: Fault): boolean => fault === 'drop' || Number(detailsOf(fault).late) > late.late

/** Has whoever takes a form go wrong in some way soon. At a till whose time runs `speed` times faster, nobody minds a wait. */
export function mishapAt(
  { switches }: RunningVenue,
  form: string,
  oneOf: <T>(all: readonly T[]) => T,
  { speed = 1, isPatient = true } = {},
): void {
  const [step, ...faults] = oneOf(mishaps[form]!)
  const fault = oneOf(isPatient ? faults : faults.filter((fault) => !isSlow(fault)))
  const { late } = detailsOf(fault)
  switches.next(step, late ? { late: late / speed } : fault)
  // Some refuse what they are asked for once more, because they have done it.
  if (fault === 'lose' && oneOf([true, false])) switches.next(step, { refuse: 'Já foi feito' }, 2)
}
