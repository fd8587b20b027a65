// Operators and what their roles allow. Everybody who works on the terminal is a row of `jsonOperadores`, and is
// passed around as the position in that list.
import { masterOperator } from '../core/build-settings'
import { derived } from '../core/derived'
import { JsonAcessosUsuario, jsonOperadores } from '../core/downloaded/records'
import type { Name, Taking } from '../core/names'
import { chamaTecladoNumericoModal } from '../ui/dialogs/keypad'
import { Toast } from '../ui/toast'

/** The operator at work; -1 while nobody is logged in. */
export let indiceUsuarioLogado = -1
let idUsuarioLogado: number | undefined

export function defineUsuarioLogado(it: number): void {
  indiceUsuarioLogado = it
  idUsuarioLogado = jsonOperadores[it]?.ID
}

/** Finds the operator at work again after a download has replaced the list. */
export function encontraUsuarioLogado(): void {
  indiceUsuarioLogado = jsonOperadores.findIndex((operador) => operador.ID === idUsuarioLogado)
}

const rightKey = (cargo: number, tela: number): string => `${cargo}/${tela}`

// The first row of a role and a right decides, so it is written last.
const granted = derived(
  () => [JsonAcessosUsuario],
  (rows) => new Map(rows.toReversed().map((row) => [rightKey(row.Cargo, row.ID), row])),
)
const permissions = ['Visualizar', 'Incluir', 'Gravar', 'Excluir'] as const

const verificaAcessoPermitido = (cargo: number, tela: number, tipo: 0 | 1 | 2 | 3 = 0): boolean =>
  Boolean(granted().get(rightKey(cargo, tela))?.[permissions[tipo]])

const accessDenied = 'Acesso Negado'

/** Whether an operator's role holds a right. The master operator holds every one. */
export function acessoOK(tela: number, comToast = false, it: number = indiceUsuarioLogado): boolean {
  const operador = jsonOperadores[it]
  if (!operador) return false
  const allowed = operador.Codigo === masterOperator || verificaAcessoPermitido(operador.Cargo, tela)
  if (!allowed && comToast) Toast(accessDenied)
  return allowed
}

/** The right that the operator who is asked for has to hold, when it is for that. */
export let direitoPedido: number | undefined

/**
 * Asks for an operator, and runs the named step with the position of the one who was accepted. Kind 0 asks code and
 * password, any other the code alone. Whoever authorises a step reads its name, by its right. Dismissed, nothing runs.
 */
export function logar<N extends Name>(
  funcao: N & Taking<N, [number]>,
  tipo = 0,
  placeHolder = 'Código',
  tela?: number,
): void {
  direitoPedido = tela
  chamaTecladoNumericoModal('defineCodigoFuncionario', placeHolder, funcao, '', funcao, tipo)
}

/**
 * Guards a step: whether the operator may go on. When not, another one is asked for on the spot, and the step runs
 * again, by its name, with that operator's position:
 *
 *     export function abreGaveta(it = indiceUsuarioLogado): void {
 *       if (!authorised(rights.openDrawer, 'abreGaveta', it)) return
 */
export function authorised<N extends Name>(
  tela: number,
  step: N & Taking<N, [number]>,
  it: number,
  refusal = accessDenied,
): boolean {
  if (acessoOK(tela, false, it)) return true
  if (jsonOperadores[it]) Toast(refusal)
  logar(step as 'defineUsuarioLogado', 0, 'Código', tela)
  return false
}
