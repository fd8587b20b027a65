// What this monitor shows. The device remembers it, so that the monitor opens as it was left.
import { jsonLocaisMonitor } from '../core/downloaded/records'
import { storedNumber } from '../core/storage'

const todosOsLocais = -1

/** The history of finished orders, in place of the open ones. */
export const ehHistorico = (): boolean => storedNumber('Finalizado') !== 0
/** How the totals are sorted. */
export const tipoOrdem = (): number => storedNumber('tipoOrdem')

/** The place of production; none for all of them, also when the chosen one has left the sector's list. */
export const localMonitor = () =>
  jsonLocaisMonitor.findLast(({ ID }) => ID === storedNumber('IDLocalMonitorSelecionado', todosOsLocais))
export const idLocalMonitor = (): number => localMonitor()?.ID ?? todosOsLocais
