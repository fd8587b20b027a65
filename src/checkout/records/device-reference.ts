// The numbers by which a card payment is found again at whoever took it.

import { referenciaDe, takerOf } from '../../payments/integrations'
import type { Cobrado, Logado } from '../../payments/kinds'
import { Toast } from '../../ui/toast'

/** A device's answer that can't be read costs the payment its reference, not its row. */
function parsed(answer: string): unknown {
  try {
    // biome-ignore lint/plugin: A device's answer, as it was kept.
    return JSON.parse(answer)
  } catch (error) {
    Toast(error)
  }
}

/** Its own numbers, or else those in what the device answered. */
export function numerosDoPagamento(pagamento: Cobrado & Logado): { NSU: string; AUT: string } | undefined {
  const { TEFNSU, TEFAutorizacao, IDTipoAplicacao, jsonResultElginPay } = pagamento
  const { NSU, AUT } =
    TEFNSU || TEFAutorizacao || !jsonResultElginPay
      ? { NSU: TEFNSU, AUT: TEFAutorizacao }
      : (referenciaDe(Number(IDTipoAplicacao), parsed(jsonResultElginPay)) ?? {})
  return NSU || AUT ? { NSU: String(NSU ?? ''), AUT: String(AUT ?? '') } : undefined
}

/** The numbers on a payment's row; empty for money that changed hands by itself. */
export function referenciaPagamento(pagamento: Cobrado & Logado): string {
  const numbers = numerosDoPagamento(pagamento)
  if (!numbers) return ''
  const areOwn = pagamento.TEFNSU || pagamento.TEFAutorizacao
  const told = !areOwn && takerOf(pagamento)?.told
  return told ? told(numbers) : `NSU: ${numbers.NSU} - Autor. ${numbers.AUT}`
}
