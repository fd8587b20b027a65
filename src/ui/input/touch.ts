// Touch screens deliver double taps. One lock for all screens decides whether a touch may run its action.

const lockTime = 400
let aceitaClick = true
let funcaoAnterior: string | undefined
let timerRefverificaClick: ReturnType<typeof setTimeout> | undefined

/**
 * Whether a touch may run its action: not within 400 ms of the last accepted one, unless both give the same name
 * (digits, products). A number is a lock time of its own.
 */
export function verificaClick(nomeOuTempo?: string | number): boolean {
  const [name, time] = typeof nomeOuTempo === 'number' ? [undefined, nomeOuTempo] : [nomeOuTempo, lockTime]
  if (!aceitaClick && !(name && name === funcaoAnterior)) return false
  clearTimeout(timerRefverificaClick)
  aceitaClick = false
  funcaoAnterior = name
  timerRefverificaClick = setTimeout(liberaClick, time)
  return true
}

/** Accepts touches again. */
export function liberaClick(): void {
  aceitaClick = true
}
