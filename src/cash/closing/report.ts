// What the closing services answer, with semicolons between: "OK", any word and the report; else another word and the reason.
import { ChamaPrintFechamentoCaixaImpressoraCaixa } from '../../printing/cash-desk'
import { Toast, toastSuccess } from '../../ui/toast'

export const falhaAoImprimir = 'Erro ao imprimir fechamento'

/** The report, or the reason why there is none. A report may hold the separator itself. */
export function leRelatorio(texto: string): { relatorio: string } | { erro: string } {
  const [status = '', second = '', ...rest] = texto.split(';')
  if (status.trim().toUpperCase() === 'OK')
    return second ? { relatorio: rest.join(';') } : { erro: falhaAoImprimir }
  return { erro: [second, ...rest].join(';') || status.trim() || falhaAoImprimir }
}

/** Prints the report of an answer, or tells why there is none. */
export function imprimeRelatorio(texto: string, success: string): void {
  const lido = leRelatorio(texto)
  if ('erro' in lido) Toast(lido.erro)
  else {
    toastSuccess(success)
    ChamaPrintFechamentoCaixaImpressoraCaixa(lido.relatorio)
  }
}
