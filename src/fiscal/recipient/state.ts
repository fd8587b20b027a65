// The consumer on the consumer screen, and what his document needs of him.
import type { Cliente } from '../../delivery/customers/records'
import type { EnderecoNFe, Exigencias } from './rules'

/** A customer, with what his last NF-e said of him. */
export type Destinatario = Cliente & { TipoContribuinte?: number; IE?: string; EnderecoNFe?: EnderecoNFe }

export const identificacao = {
  exigencias: { nfe: false, email: false } as Exigencias,
  /** Absent for a new one. */
  cliente: undefined as Destinatario | undefined,
}
