// The consumer who is being identified: what his document needs of him, and what waits for him.
import type { Cliente } from '../../delivery/customers/records'
import type { EnderecoNFe, Exigencias } from './rules'

/** A customer, with what his last NF-e said of him. */
export type Destinatario = Cliente & { TipoContribuinte?: number; IE?: string; EnderecoNFe?: EnderecoNFe }

export const identificacao = {
  exigencias: { nfe: false, email: false } as Exigencias,
  /** The step that asked for him; absent when he is named ahead of the finish. */
  depois: undefined as (() => void) | undefined,
  /** The customer on the consumer screen; absent for a new one. */
  cliente: undefined as Destinatario | undefined,
  /** The customer whom `JSONClienteNfceEmail` was made from. */
  identificado: undefined as Destinatario | undefined,
}

export function identifica(exigencias: Exigencias, depois?: () => void): void {
  Object.assign(identificacao, { exigencias, depois })
}
