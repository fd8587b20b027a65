// Giving a payment back on a card terminal: on this very device, or on the remote pinpad of this cash register.
import { guard } from '../../core/calls'
import { hearingMore } from '../../device/plugins'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { messageText } from '../../ui/toast'
import { temPinPadPOS } from '../integrations'
import { ArmazenaLogPagamentoPOS } from '../logs'
import { concluiEstorno, type Estorno, estornoSemResposta } from '../refund'
import { type Family, log } from './family'
import { iniciaCancelamentoPOSPinPad } from './pinpad/station'
import { readConfirmation, Unreadable } from './replies'
import { tellFailure } from './sale'
import { cobreOperacao, fechaTelaStatusTransacao } from './window'

/**
 * Has this device's own reader give back the sale of a result. Gives the record of that. A device that confirms a refund
 * after it has failed says so to `doneAfterAll`.
 */
export async function estornaNoAparelho(
  family: Family,
  resultado: object,
  doneAfterAll: () => unknown,
): Promise<object> {
  // Whatever the family: the sale must not be finished with a payment that is being given back.
  cobreOperacao()
  let failed = false
  try {
    return await hearingMore(
      () => failed && doneAfterAll(),
      () => family.refund(resultado),
    )
  } catch (error) {
    failed = true
    log(family, 'refundFailed', messageText(error))
    throw error
  } finally {
    fechaTelaStatusTransacao()
  }
}

export async function estornaPagamentoPOS(family: Family, estorno: Estorno<object>): Promise<void> {
  if (temPinPadPOS({ IDTipoAplicacao: family.kind })) {
    const jsonResult = await iniciaCancelamentoPOSPinPad(estorno)
    if (jsonResult !== undefined)
      await sucessoRetPOSGeralcancelar(family, estorno, readConfirmation(jsonResult))
    return
  }
  let cancelamento: object
  try {
    cancelamento = await estornaNoAparelho(family, estorno.resultado, () => estornoSemResposta(estorno))
  } catch (error) {
    return error instanceof Unreadable ? estornoSemResposta(estorno) : tellFailure(family, error)
  }
  await sucessoRetPOSGeralcancelar(family, estorno, cancelamento, () => family.refundSlips?.(cancelamento))
}

/** The money is back. That is recorded first: slips may ask questions, and may never come out. */
async function sucessoRetPOSGeralcancelar(
  family: Family,
  estorno: Estorno,
  cancelamento: object,
  slips = (): unknown => undefined,
): Promise<void> {
  const operation = estorno.doPedido ? 'Cancelamento1' : 'Cancelamento 0'
  if (family.logs.refunded) log(family, 'refunded', cancelamento)
  else ArmazenaLogPagamentoPOS(family.kind, cancelamento, operation, 0, 'verificarCancelamentoPOSSucesso')
  await concluiEstorno(estorno, cancelamento)
  await guard(slips)
  chamaMsgDaz('Cancelamento efetuado com sucesso!')
}
