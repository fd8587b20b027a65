// What this monitor shows. The device remembers it, so that the monitor opens as it was left.
import { jsonLocaisMonitor } from '../core/downloaded/records'
import { stored } from '../core/storage'

const whole = (key: string, otherwise: number): number => {
  const value = Number.parseInt(stored(key) ?? '', 10)
  return Number.isNaN(value) ? otherwise : value
}

const todosOsLocais = -1

/** The history of finished orders, in place of the open ones. */
export const ehHistorico = (): boolean => whole('Finalizado', 0) !== 0
/** How the totals are sorted. */
export const tipoOrdem = (): number => whole('tipoOrdem', 0)

/** The place of production; none for all of them, also when the chosen one has left the sector's list. */
export const localMonitor = () =>
  jsonLocaisMonitor.findLast(({ ID }) => ID === whole('IDLocalMonitorSelecionado', todosOsLocais))
export const idLocalMonitor = (): number => localMonitor()?.ID ?? todosOsLocais
