// The numbers by which a card payment is found again, read from what the device answered: each integration calls them
// by names of its own.
import { integrationOf } from '../../payments/integrations'
import type { Pagamento } from '../payments'

const references: Record<number, readonly [NSU: string, authorisation: string]> = {
  0: ['tef.nsuTerminal', 'tef.codigoAutorizacao'],
  2: ['nsuTerminal', 'codigoAutorizacao'],
  3: ['payments.0.cieloCode', 'payments.0.authCode'],
  4: ['payment.id', 'id'],
  5: ['nsuTerminal', 'codigoAutorizacao'],
  6: ['acquirerTransactionKey', 'authorizationCode'],
  7: ['receipt.AUTO', 'transactionNumber'],
  8: ['nsuTransacao', 'aut'],
  9: ['userReference', 'transactionId'],
  10: ['nsu', 'autorizacao'],
  11: ['nsu', 'authorizationCode'],
  13: ['NSU', 'AUTORIZACAO'],
  14: ['nsu', 'cAut'],
  15: ['transactionIdAdyen', 'authCode'],
  16: ['nsu', 'cAut'],
}

const read = (answer: unknown, path: string): string => {
  let value = answer
  for (const step of path.split('.')) value = (value as Record<string, unknown> | undefined)?.[step]
  return String(value ?? '')
}

/** How a payment is found again at whoever took it; empty for money that changed hands by itself. */
export function referenciaPagamento(pagamento: Pagamento): string {
  const { TEFNSU = '', TEFAutorizacao = '', IDTipoAplicacao = -1, jsonResultElginPay } = pagamento
  if (TEFNSU || TEFAutorizacao) return `NSU: ${TEFNSU} - Autor. ${TEFAutorizacao}`
  const own = integrationOf(IDTipoAplicacao)?.reference
  if (jsonResultElginPay && own) return own(JSON.parse(jsonResultElginPay))
  const paths = references[IDTipoAplicacao]
  if (!jsonResultElginPay || !paths) return ''
  const answer = JSON.parse(jsonResultElginPay)
  const [first, second] = paths.map((path) => read(answer, path))
  if (IDTipoAplicacao === 4) return `id: ${first} - Intent. ${second}`
  // These answer with the whole receipt's signature; its end is the authorisation.
  const isLong = paths[1] === 'cAut'
  return `NSU: ${first} - Autor. ${isLong ? second!.slice(-12) : second}`
}
