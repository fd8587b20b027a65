// Giving back an account that this terminal holds, so that others may open it.
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { ehBalcao, state } from '../../core/state'
import { retGUIDBalcaoAtual } from '../account'
import { claimOf } from '../ask'

/** Releases a table, a card, an order or a counter sale. The screen doesn't wait for it. */
export async function cancelaMesaEmUso(Mesa: number, guidBalcao = retGUIDBalcaoAtual()): Promise<void> {
  if (!state.loginOK) return
  const Parametros = { ...claimOf(Mesa), ...(ehBalcao() && { guidBalcao }) }
  await ChamaServicoAjax('cancelaMesaEmUso', 'retornacancelaMesaEmUso', Parametros, { screen: 'unwatched' })
}

export function retornacancelaMesaEmUso(_texto: string, _chamada: Call): void {}
