// Questions to the server about accounts. An answer may come when the waiter has long gone on to another table, so
// only the one to the last question counts.

import { jsonConfiguracoes } from '../core/downloaded/settings'
import type { Name, Taking } from '../core/names'
import type { Parameters } from '../core/server/address'
import { type Call, ChamaServicoAjax, type Ending, type Options, type Service } from '../core/server/link'
import { configTerminal } from '../core/state'
import { stored } from '../core/storage'

let last: Parameters | undefined

/** Asks about an account: whatever was asked before doesn't matter any more. */
export function ask<N extends Name, Context = undefined>(
  servico: Service,
  resposta: N & Taking<N, [string, Call<Context>]>,
  Parametros: Parameters,
  options?: Options<Context>,
): Promise<Ending> {
  last = Parametros
  return ChamaServicoAjax<N, Context>(servico, resposta, Parametros, options)
}

/** Whether an answer is the one that is waited for. */
export const counts = ({ Parametros }: Pick<Call, 'Parametros'>): boolean => Parametros === last

/** Nobody waits for an answer any more. */
export function stopWaiting(): void {
  last = undefined
}

/** How the server knows who works on which account. */
export const claimOf = (Mesa: number | string): Parameters => ({
  IDParceiro: jsonConfiguracoes.IDParceiro,
  Terminal: configTerminal(),
  Mesa,
  Tela: stored('telaVenda') ?? '',
})
