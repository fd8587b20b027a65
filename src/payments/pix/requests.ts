// The requests about a Pix charge. The terminal never speaks to a provider: the venue's server does.

import { emCentavos } from '../../core/money'
import type { Parameters } from '../../core/server/address'
import { ChamaServicoAjax, type Options, type Service } from '../../core/server/link'
import { configTerminal } from '../../core/state'
import { createUUID } from '../../core/text'
import { aplicacoes } from '../kinds'
import { leStatus } from './replies'

/** A charge, as the server knows it. */
export interface CobrancaPix {
  kind: number
  Mesa: number
  preferenceId: string
}

/** What a charge is for. */
export const tiposRegistro = { pagamento: 1, conta: 2 } as const

/** How long a provider may take to make a code, in ms. */
export const tempoRegistro = 30_000

/** The wallet is called by its name, and every other provider by what it offers. */
export const byProvider = (kind: number, wallet: string, other: string): string =>
  kind === aplicacoes.mercadoPago ? wallet : other

export function retornaPix(texto: string, { context }: { context: { texto?: string } }): void {
  context.texto = texto
}

/** The server's answer; absent when there is none, which the user has been told. */
export async function ask(
  servico: Service,
  Parametros: Parameters,
  options?: Options,
): Promise<string | undefined> {
  const context: { texto?: string } = {}
  await ChamaServicoAjax(servico, 'retornaPix', Parametros, { ...options, context })
  return context.texto
}

export const registra = (
  Tipo: number,
  IDTipoAplicacao: number,
  Mesa: number,
  Valor: number,
  entrega?: Parameters,
) =>
  ask(
    'registraMercadoPagoMesa',
    {
      Terminal: configTerminal(),
      Mesa,
      totalContaMercadoPago: emCentavos(Valor),
      Tipo,
      ...entrega,
      IDTipoAplicacao,
    },
    { time: tempoRegistro },
  )

/** The status of a charge, whole. An answer that isn't this query's is none. */
export async function consulta(
  { kind, Mesa, preferenceId }: CobrancaPix,
  PersisteSeErro = 0,
  options?: Options,
): Promise<string | undefined> {
  const guidConsultaMercadoPago = createUUID()
  const texto = await ask(
    'consultaMercadoPagoMesa',
    {
      Terminal: configTerminal(),
      Mesa,
      guidConsultaMercadoPago,
      preferenceId,
      IDTipoAplicacao: kind,
      ...(PersisteSeErro > 0 && { PersisteSeErro }),
    },
    options,
  )
  if (texto === undefined || leStatus(texto).GUID === guidConsultaMercadoPago) return texto
  options?.onSilence?.('garbled')
}

/** The answers to a cancellation that aren't a reason why it failed. */
export const cancelamento = { feito: 'OK', jaPago: 'approved' } as const

export const parametrosDoCancelamento = ({ kind, Mesa, preferenceId }: CobrancaPix): Parameters => ({
  Terminal: configTerminal(),
  Mesa,
  IDTipoAplicacao: kind,
  preferenceId,
})
export const cancela = (pix: CobrancaPix, options?: Options) =>
  ask('cancelaMercadoPagoMesa', parametrosDoCancelamento(pix), options)
