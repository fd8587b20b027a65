// The tags of a printer's text that the device's own printer has to know.

/** Ends every line. */
export const lineEnd = '|qbr|'

/** Opens the cash drawer. */
export const GavetaFinal = (comQuebra = true): string => `<g></g>${comQuebra ? lineEnd : ''}`
