// Giving back an account that this terminal holds, so that others may open it.
import { type Call, ChamaServicoAjax } from '../core/link'
import { ehBalcao, state } from '../core/state'
import { retGUIDBalcaoAtual } from './account'
import { claimOf } from './ask'

/** Releases a table, a card, an order or the counter. Nobody waits for it. */
export function cancelaMesaEmUso(Mesa: number): void {
  if (!state.loginOK) return
  const guidBalcao = ehBalcao() && { guidBalcao: retGUIDBalcaoAtual() }
  ChamaServicoAjax('cancelaMesaEmUso', 'retornacancelaMesaEmUso', { ...claimOf(Mesa), ...guidBalcao }, -1)
}

export function retornacancelaMesaEmUso(_texto: string, _chamada: Call): void {}
