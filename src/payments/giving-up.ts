// Nobody stands before a silent device for good. Once nothing new was heard of an operation for two minutes, or for some
// seconds of one that has begun long ago, the window that shows it offers "Desistir". It may go on all the same: its
// outcome isn't known then, whoever is asked.
import { Unreadable } from './pos/replies'

export const patience = { own: 120_000, earlier: 10_000 }

/** The operator waits no longer for a device that may have charged a card, or given it its money back. */
export class Desistencia extends Unreadable {}

interface Espera {
  oferece: () => void
  desiste: () => void
  /** How long it may say nothing, in ms. */
  time: number
  silence?: ReturnType<typeof setTimeout>
  /** It was silent for so long that the operator may give it up. */
  oferecida?: boolean
}

/** Mostly one. Another may begin before it has ended, and each must have its way out. */
const esperas = new Set<Espera>()

/** Waits for an operation, which the operator may give up. `oferece` shows him how. */
export async function comSaida<Result>(
  operacao: Promise<Result>,
  oferece: () => void,
  time = patience.own,
): Promise<Result> {
  const own: Espera = { oferece, desiste: () => {}, time }
  const gaveUp = new Promise<never>((_, reject) => {
    own.desiste = () => reject(new Desistencia('O operador desistiu de esperar'))
  })
  esperas.add(own)
  novidade()
  try {
    return await Promise.race([operacao, gaveUp])
  } finally {
    clearTimeout(own.silence)
    esperas.delete(own)
  }
}

/** The operation goes on: something new shows. */
export function novidade(): void {
  for (const espera of esperas) {
    clearTimeout(espera.silence)
    espera.silence = setTimeout(() => {
      espera.oferecida = true
      espera.oferece()
    }, espera.time)
  }
}

/** Gives up whatever was offered for that. */
export function desiste(): void {
  for (const espera of esperas) if (espera.oferecida) espera.desiste()
}
