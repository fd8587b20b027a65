// What the terminal begins with each time that its login screen shows. Records on their way to the server stay: they
// have a store of their own.
import { limpaVendasCompleto } from '../sales/cancel'
import { forgetSent } from './records/store'
import { store, stored } from './storage'

const defaults: Record<string, number> = {
  telaVenda: 1,
  Cores: 0,
  modoBalanca: 0,
  PortaBalancaselecionada: 5555,
}
const counters = ['IDUnicoItem', 'IDUnicoItemCombo', 'IDUnicoCaixa']

/** Clears the sale in progress. With the flag, or after a cash session was closed, the terminal begins anew. */
export function LoginLoad(LimpaTudo = false): void {
  limpaVendasCompleto()
  if (LimpaTudo || stored('limpaTudoFechouCaixa') === 'SIM') carregaTabelasJson()
}

export function carregaTabelasJson(): void {
  forgetSent()
  for (const [key, value] of Object.entries(defaults)) if (stored(key) === null) store(key, value)
  for (const counter of counters) store(counter, 0)
  store('limpaTudoFechouCaixa', '')
}
