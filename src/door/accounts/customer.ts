import { boolean, flag, guid, number, optional, type Read, shape, text } from '../../core/shape'

/** The customer of a house account. */
export const ClienteAssinada = shape({
  ID: number,
  GUID: guid,
  Nome: text,
  PermiteAssinada: boolean,
  /** 0: no limit. */
  LimiteAssinada: number,
  /** It was paid ahead, and never owes: whatever the limit says, its balance is all that there is. */
  PrePago: optional(flag),
  /** Negative: owed. */
  Saldo: number,
  /** The limit and the balance together, once the server has told the balance. */
  Disponivel: optional(number),
  /** In a club: barred and why, only a visitor, and whether he has a PIN. */
  Bloqueado: optional(boolean),
  MotivoBloqueio: optional(text),
  Avulso: optional(flag),
  TemSenha: optional(boolean),
})
export type ClienteAssinada = Read<typeof ClienteAssinada>
