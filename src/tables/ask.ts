// Questions to the server about accounts. An answer may come when the waiter has long gone on to another table, so
// only the one to the last question counts.
import type { Parameters } from '../core/address'
import { executarFuncao } from '../core/calls'
import { type Call, ChamaServicoAjax, type Ending, type Service } from '../core/link'
import type { Name, Taking } from '../core/names'
import { configTerminal } from '../core/state'
import { stored } from '../core/storage'
import { jsonConfiguracoes } from '../terminal/settings'

let last: Parameters | undefined

/** Asks about an account: whatever was asked before doesn't matter any more. */
export function ask<N extends Name>(
  servico: Service,
  resposta: N & Taking<N, [string, Call]>,
  Parametros: Parameters,
  bloqTela = 1,
): Promise<Ending> {
  last = Parametros
  return ChamaServicoAjax<N>(servico, resposta, Parametros, bloqTela)
}

/** Whether an answer is the one that is waited for. */
export const counts = ({ Parametros }: Pick<Call, 'Parametros'>): boolean => Parametros === last

/** Nobody waits for an answer any more. */
export function stopWaiting(): void {
  last = undefined
}

const following = new WeakMap<Parameters, Name>()

/** Parameters whose answer is followed by the named function. Each request keeps its own. */
export function followedBy<N extends Name>(
  funcao: (N & Taking<N, []>) | '',
  Parametros: Parameters,
): Parameters {
  if (funcao) following.set(Parametros, funcao)
  return Parametros
}

/** What an answer leads on to. One that came too late finds the user elsewhere. */
export const followerOf = ({ Parametros, late }: Call): Name | undefined =>
  late ? undefined : following.get(Parametros)

/** Runs what follows an answer, once it was taken in. */
export function follow(chamada: Call): void {
  const funcao = followerOf(chamada)
  if (funcao) (executarFuncao as (name: Name) => void)(funcao)
}

/** How the server knows who works on which account. */
export const claimOf = (Mesa: number | string): Parameters => ({
  IDParceiro: jsonConfiguracoes.IDParceiro,
  Terminal: configTerminal(),
  Mesa,
  Tela: stored('telaVenda') ?? '',
})
