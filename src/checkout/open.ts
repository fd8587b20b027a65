// Whether a payment is being taken. Most steps of a sale wait until it is done.
import { isShown } from '../ui/form'

const someShown = (...ids: string[]): boolean => ids.some((id) => isShown({ id }))

/** One of the payment screens shows. */
export const formPagamentoAberto = (): boolean => someShown('frmPagamento', 'frmPagamentoNovo')

/** A payment is being taken, or a delivery is being finished. */
export const emPagamento = (): boolean => formPagamentoAberto() || someShown('frmFinalizaEntrega')
