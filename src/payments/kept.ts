// Charged payments stay on the device from before their charge until the server has accepted their sale, or they were
// given back. What is still here when the page starts is money that belongs to no sale.

import { emPagamento } from '../checkout/open'
import { jsonPagamentosSelecionados, type Pagamento, pagamentoPorGUID } from '../checkout/payments'
import { state as checkout } from '../checkout/state'
import { inDoubt, subjects } from '../core/server/doubt'
import { ehCartao, ehEntrega, ehMesa } from '../core/state'
import { restored, store, stored } from '../core/storage'
import { retMesaAtual, retNomeBalcaoAtual, retPedidoAtual } from '../tables/account'
import { takenBy } from './integrations'
import { estornos } from './kinds'

type Notas = Record<string, string | number | boolean | undefined>

export interface Guardado extends Pagamento {
  /** What it was to pay, as `contaAtual` names it. */
  Conta: string
  /** What its integration needs to find the charge again. */
  Notas?: Notas
}

const key = 'jsonPagamentosSelecionados'

export const guardados = (): Guardado[] => restored<Guardado[]>(key)
export const guardado = (GUID: string): Guardado | undefined => guardados().find((kept) => kept.GUID === GUID)

/** Whether money may have moved for a payment, and wasn't given back. */
export const emAberto = (pagamento: Pagamento): boolean =>
  (takenBy(pagamento) !== undefined || Boolean(pagamento.GUIDVendaPOS)) &&
  pagamento.TEFCancelado !== estornos.feito

/** The other payments of a sale are only kept to be shown beside a charged one. */
const write = (kept: readonly Guardado[]): void => store(key, kept.some(emAberto) ? JSON.stringify(kept) : '')

/** What is being paid, in the cashier's words. */
export function contaAtual(): string {
  if (checkout.emCredAssinada) return `Crédito de ${checkout.jsonClienteAssinada[0]?.Nome}`
  if (checkout.emRepique) return 'Repique'
  if (ehMesa()) return `Mesa ${retMesaAtual()}`
  if (ehCartao()) return `Cartão ${retMesaAtual()}`
  if (ehEntrega()) return retPedidoAtual() > 0 ? `Entrega ${retPedidoAtual()}` : 'Entrega'
  return `Balcão ${retNomeBalcaoAtual()}`.trim()
}

/** Tells the sale on the screen from the next one at the same place. */
export const vendaAtual = (): string => stored('GuidTerminal') ?? ''

/** Keeps payments as they stand now: those of the sale on the screen unless said. */
export function ArmazenaJsonPagamentoTef(
  payments: readonly Pagamento[] = jsonPagamentosSelecionados,
  Conta = contaAtual(),
): void {
  const kept = new Map(guardados().map((pagamento) => [pagamento.GUID, pagamento]))
  // The server has these.
  for (const pagamento of payments)
    if (!pagamento.Parcial && pagamento.IDEntregacaixa === undefined)
      kept.set(pagamento.GUID, { ...kept.get(pagamento.GUID), ...pagamento, Conta })
  write([...kept.values()])
}

export function alteraGuardado(GUID: string, changes: Partial<Guardado>): void {
  write(guardados().map((kept) => (kept.GUID === GUID ? { ...kept, ...changes } : kept)))
}

/** Notes with a kept payment what `recover` will need of its charge. */
export function anota({ GUID }: Pick<Pagamento, 'GUID'>, notas: Notas): void {
  alteraGuardado(GUID, { Notas: { ...guardado(GUID)?.Notas, ...notas } })
}

/** Forgets payments: the server has accepted them, or no money is left of them. */
export function CleanJsonPagamentoTef(payments: readonly Pick<Pagamento, 'GUID'>[]): void {
  if (!stored(key)) return
  const known = new Set(payments.map(({ GUID }) => GUID.toLowerCase()))
  write(guardados().filter(({ GUID }) => !known.has(GUID.toLowerCase())))
}

/** The kept payments that no sale holds: neither the one on the screen, nor one that the server may have accepted. */
export const deixados = (): Guardado[] =>
  guardados().filter(
    ({ GUID }) => !(emPagamento() && pagamentoPorGUID(GUID)) && !inDoubt(subjects.payment(GUID)),
  )
