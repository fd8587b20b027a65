// The chat of the delivery platform, which a device shows when its operator and the venue want it.

import { jsonConfiguracoes } from '../core/downloaded/settings'
import { store, stored } from '../core/storage'
import { ehNumerico } from '../core/text'

/** This device's own switch; on until somebody turns it off. */
function ehWidgetLocalIfood(): boolean {
  if (!ehNumerico(stored('widgetLocalIfood'))) store('widgetLocalIfood', 1)
  return Number(stored('widgetLocalIfood')) !== 0
}

export const temConfigIfoodWidget = (): boolean =>
  ehWidgetLocalIfood() && !jsonConfiguracoes.ifoodWidgetDesativado
