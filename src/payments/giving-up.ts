// Nobody stands before a silent device for good. Once nothing new was heard of an operation for two minutes, the window
// that shows it offers "Desistir". It may go on all the same: its outcome isn't known then, whoever is asked.
import { Unreadable } from './pos/replies'

const patience = 120_000

/** The operator waits no longer for a device that may have charged a card, or given it its money back. */
export class Desistencia extends Unreadable {}

interface Espera {
  oferece: () => void
  desiste: () => void
  silence?: ReturnType<typeof setTimeout>
}

let espera: Espera | undefined

/** Waits for an operation, which the operator may give up. `oferece` shows him how. */
export async function comSaida<Result>(operacao: Promise<Result>, oferece: () => void): Promise<Result> {
  let own: Espera | undefined
  const gaveUp = new Promise<never>((_, reject) => {
    own = { oferece, desiste: () => reject(new Desistencia('O operador desistiu de esperar')) }
  })
  espera = own
  novidade()
  try {
    return await Promise.race([operacao, gaveUp])
  } finally {
    clearTimeout(own?.silence)
    if (espera === own) espera = undefined
  }
}

/** The operation goes on: something new shows. */
export function novidade(): void {
  if (!espera) return
  clearTimeout(espera.silence)
  espera.silence = setTimeout(espera.oferece, patience)
}

export const desiste = (): void => espera?.desiste()
