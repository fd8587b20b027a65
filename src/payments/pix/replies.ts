// What the server answers of a Pix charge: texts in parts.
import { guid } from '../../core/shape'

export const partSeparator = '|qbr|'

export interface QrPix {
  /** What the code says. */
  ID: string
  /** The address of its picture. */
  imageQr: string
  /** The charge at its provider; empty when there is none. */
  preferenceId: string
}

export function carregaJsonMercadoPago(texto: string): QrPix {
  const [ID = '', imageQr = '', preferenceId = ''] = texto.split(partSeparator)
  return { ID, imageQr, preferenceId: preferenceId.trim() }
}

/** What a code asks for: it is a row of fields, each with its number, its length and its value. Some codes are an address. */
export function valorDoCodigo({ ID }: Pick<QrPix, 'ID'>): number | undefined {
  const amount = '54'
  const field = /(\d\d)(\d\d)/y
  for (let match = field.exec(ID); match; match = field.exec(ID)) {
    const end = field.lastIndex + Number(match[2])
    if (match[1] === amount) return Number(ID.slice(field.lastIndex, end)) || undefined
    field.lastIndex = end
  }
  return undefined
}

export const ehErro = (texto: string): boolean => texto.startsWith('Erro')
export const semErro = (texto: string): string => texto.replace('Erro:', '').trim()

/** What the cashier decides when the provider can't say whether a charge was paid. */
export const decisoes = { repetir: 1, confirmar: 2, cancelar: 3 } as const

/** How a charge of the wallet was paid. Any number but 0 says that it was. */
export const pagoCom = { pix: 2, saldo: 3 } as const

/** The provider's status of a code that has failed. */
export const erroNoQr = 7

interface StatusPix {
  /** Of the query that it answers. */
  GUID: string
  pago: number
  status: number
  /** The wallet's order as JSON; of other providers, the charge's `preferenceId`. */
  dados: string
  mensagem: string
  /** The decision that the server has followed; 0 for a payment that the provider confirms. */
  decisao: number
}

export function leStatus(texto: string): StatusPix {
  const [GUID = '', pago, status, dados = '', mensagem = '', decisao] = texto.split(partSeparator)
  const whole = (part = ''): number => Number.parseInt(part, 10) || 0
  return {
    GUID: guid(GUID),
    pago: whole(pago),
    status: whole(status),
    dados,
    mensagem,
    decisao: whole(decisao),
  }
}

/** Whether the provider says that the money has arrived. A decision that was followed also reads as paid. */
export const foiConfirmado = ({ pago, decisao }: StatusPix): boolean => pago !== 0 && !decisao

interface Order {
  preference_id?: string
  status?: string
  payments?: { id: number | string; status: string }[]
}

export function ordersOf({ dados }: Pick<StatusPix, 'dados'>): Order[] {
  try {
    return [...JSON.parse(dados).elements]
  } catch {
    return []
  }
}

/** The wallet's numbers of what was paid. */
export const transacoesAprovadas = (status: StatusPix): string[] =>
  ordersOf(status)
    .filter((order) => order.status === 'closed')
    .flatMap(({ payments = [] }) => payments.filter((payment) => payment.status === 'approved'))
    .map(({ id }) => String(id))
