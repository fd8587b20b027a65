// Which printer this device has of its own.
import { stored, storedNumber } from '../core/storage'

/** The model of this device's own printer, as its position in the catalogue; 0 when it has none. */
export const configImpressoraLocal = (): number => storedNumber('configImpressoraLocal')

/** How a request tells the server whether this device prints what it answers. Without a printer the cash desk's do. */
export const ImpressoraLocal = (): string => stored('configImpressoraLocal') ?? ''
