// Who can take a payment: the `IDTipoAplicacao` of payment forms and of their payments. This file imports nothing, so
// that an integration may name its kind while it loads.

export const aplicacoes = {
  /** The TEF hub on this PC or, with `TipoTEF` 0, the card program. */
  tef: 0,
  mercadoPago: 1,
  elginPay: 2,
  cielo: 3,
  mercadoPagoPoint: 4,
  elginSmartPay: 5,
  stone: 6,
  rede: 7,
  safra: 8,
  pagSeguro: 9,
  tefElgin: 10,
  getNet: 11,
  shipay: 12,
  vero: 13,
  fiserv: 14,
  ifood: 15,
  banese: 16,
} as const

/** The card program has no number of its own at the server: its payments are told by their `result`. */
export const programaTef = 100

export const ehShipay = (kind: unknown): boolean => Number(kind) === aplicacoes.shipay
export const ehPix = (kind: unknown): boolean => Number(kind) === aplicacoes.mercadoPago || ehShipay(kind)

/** How far the reversal of a payment has come: its `TEFCancelado`. */
export const estornos = { iniciado: 1, feito: 2 } as const
