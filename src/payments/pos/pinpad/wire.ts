// What a cash register, the server and a remote pinpad say to each other.

export const requestTypes = { sale: 0, refund: 1, print: 2 } as const

/** A pinpad reports the last three; the server gives the others. */
export const requestStates = { waiting: 0, taken: 1, running: 2, done: 3, failed: 4 } as const

/** The request never got to the pinpad: no card was touched. */
export const notReached = 'Falha na comunicação com o terminal POS'

/**
 * The wire knows no state for a request that broke off with the card in the reader: it fails with these words, and the
 * cash register knows them. They have no accents, which a request would lose.
 */
export const outcomeUnknown = 'Resultado desconhecido! Confira o comprovante no terminal POS.'
