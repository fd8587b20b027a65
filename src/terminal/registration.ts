// What the venue's server knows of this device: which terminal it is, and what it can pay and print with.

import { jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import type { Parameters } from '../core/server/address'
import { ChamaServicoAjax } from '../core/server/link'
import { configTerminal } from '../core/state'
import { stored } from '../core/storage'
import { ehPOS, jsonConfigImpressora, terminalFamily } from '../device/models'
import { temConfigIfoodWidget } from '../online/chat-widget'

/** The server is of a version that opens cash sessions the old way. */
export let ConcentradorAntigo44 = false

/** The family of a card terminal: that of the model chosen, or else the device's own. */
function retornaPOSPlugin(modelo: number): number {
  if (!ehPOS()) return 0
  return jsonConfigImpressora[modelo]?.POSPlugin ?? terminalFamily()
}

/** What the server is told of a device of this model. */
export const deviceParameters = (modelo: number): Parameters => ({
  POSPlugin: retornaPOSPlugin(modelo),
  POSImpressora: jsonConfigImpressora[modelo]?.ID ?? 0,
  WidgetIfood: Number(temConfigIfoodWidget()),
})

/** Tells the server about this device when it doesn't know. */
export function verificaPluginPOS(): void {
  const { POSPlugin, WidgetIfood } = jsonConfiguracoesTerminal
  if ([POSPlugin, WidgetIfood].some((known) => (known ?? '') === '')) chamaAtualizaPOsPlugin()
}

export function chamaAtualizaPOsPlugin(): void {
  ChamaServicoAjax(
    'atualizaPOsPlugin',
    'retornaAtualizaPOsPlugin',
    { terminal: configTerminal(), ...deviceParameters(Number(stored('configImpressoraLocal'))) },
    { screen: 'free', takesLate: true },
  )
}

export function retornaAtualizaPOsPlugin(texto: string): void {
  if (texto === 'Concentrador OK') ConcentradorAntigo44 = true
}
