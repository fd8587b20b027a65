import type { Parameters } from '../server/address'
import type { Service } from '../server/link'

/** A list that the venue's server is asked for at the start. */
export interface Download {
  servico: Service
  /** What the user knows the list as. */
  nome: string
  parametros: () => Parameters
  /** Puts the reply in place. */
  recebe: (texto: string) => void
}
