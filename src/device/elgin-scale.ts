// The scale built into an Elgin M10.
import type { Balanca } from '../core/downloaded/records'
import { callPlugin, pluginObject } from './plugins'

/** By the parity that the venue's server names: none, odd, even. */
const parities = ['n', 'o', 'e']

/** Whether the scale was set up since it was chosen. */
let BalancaPluginConfigurada = false
export function esqueceBalancaPlugin(): void {
  BalancaPluginConfigurada = false
}

/** What the scale says now, in its own words. Its first reading sets it up. */
export async function leBalancaPlugin(balanca: Balanca): Promise<string> {
  const terminal = pluginObject('QuelvaraPluginsIntegration', 'ElginM10Terminal')
  if (!BalancaPluginConfigurada) {
    const { Modelo, Protocolo, BitsSegundo, BitsDados, Pariedade, BitsParada } = balanca
    await callPlugin(terminal, 'ConfigurarBalanca', {
      modelBalanca: Modelo,
      protocol: Protocolo,
      serialBaudrate: BitsSegundo,
      serialLength: BitsDados,
      serialParity: parities[Number(Pariedade)] ?? 'n',
      serialStopbits: BitsParada,
    })
    BalancaPluginConfigurada = true
  }
  return String(await callPlugin(terminal, 'LerPesoBalanca', null))
}
