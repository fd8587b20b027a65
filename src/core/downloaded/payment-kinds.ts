// The kinds of payment forms: the `Tipo` of a form, and of each payment that is made in it.

export const tiposPagamento = {
  dinheiro: 1,
  cheque: 2,
  credito: 3,
  debito: 4,
  crediario: 5,
  alimentacao: 10,
  refeicao: 11,
  presente: 12,
  pix: 17,
  cortesia: 90,
  /** Paid at a delivery platform. */
  online: 99,
  /** Signed for on a house account. */
  assinada: 100,
} as const

export const ehDinheiro = ({ Tipo }: { Tipo: number }): boolean => Tipo === tiposPagamento.dinheiro

/** Nobody hands over anything for it: somebody has signed, or the house gives it. */
export const ehAssinadaOuCortesia = ({ Tipo }: { Tipo: number }): boolean =>
  Tipo === tiposPagamento.assinada || Tipo === tiposPagamento.cortesia

const { credito, debito, alimentacao, refeicao } = tiposPagamento
const cards: readonly number[] = [credito, debito, alimentacao, refeicao]

/** Paid with a card: who delivers takes a terminal along for it. */
export const ehCartaoNaEntrega = ({ Tipo }: { Tipo: number }): boolean => cards.includes(Tipo)
