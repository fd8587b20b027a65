// What is true of this card terminal while it takes the payments of other terminals.

export const state = {
  /** A payment sent by another terminal is being taken. */
  emTransacaoPOS: false,
  /** The kind of application that sent it. */
  tipoAppChamadaPOS: 0,
}
