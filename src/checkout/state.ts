// What is being paid, where several steps of the payment read and change it.
import type { Operador } from '../core/downloaded/records'
import type { ClienteAssinada } from '../door/accounts/customer'

export const state = {
  /** Not a sale: a tip for an attendant or, with `emCredAssinada` too, money into a house account. */
  emRepique: false,
  emCredAssinada: false,
  /** Who gets the tip. */
  atendenteRepique: undefined as Operador | undefined,
  /** The customers whose house accounts take part. Money goes into the account of the first. */
  jsonClienteAssinada: [] as ClienteAssinada[],

  // How the sale is being finished
  /** The fiscal document, as a kind of `documentos`. */
  tipoDocPagamentoSelecionado: 0,
  /** How the consumer gets it: 0 printed, 1 by e-mail, 2 asked for, 3 not at all. */
  TipoDanfeNFCe: 0,
  /** The note of a micro-entrepreneur gets a printed receipt. */
  opcaoImprimiCupomBNF: false,
  /** The customer's name at the counter. */
  NomeClienteBalcao: '',
}
