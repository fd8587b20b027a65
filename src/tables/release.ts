// Giving back an account that this terminal holds, so that others may open it.
import { type Call, ChamaServicoAjax } from '../core/link'
import { configTerminal, ehBalcao, state } from '../core/state'
import { stored } from '../core/storage'
import { jsonConfiguracoes } from '../terminal/settings'
import { retGUIDBalcaoAtual } from './account'

/** Releases a table, a card, an order or the counter. Nobody waits for it. */
export function cancelaMesaEmUso(Mesa: number): void {
  if (!state.loginOK) return
  ChamaServicoAjax(
    'cancelaMesaEmUso',
    'retornacancelaMesaEmUso',
    {
      IDParceiro: jsonConfiguracoes.IDParceiro,
      Terminal: configTerminal(),
      Mesa,
      Tela: stored('telaVenda') ?? '',
      ...(ehBalcao() && { guidBalcao: retGUIDBalcaoAtual() }),
    },
    -1,
  )
}

export function retornacancelaMesaEmUso(_texto: string, _chamada: Call): void {}
