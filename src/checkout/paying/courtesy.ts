// A courtesy of the house: somebody allows it, and says why.

import { jsonOperadores } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { formataValor } from '../../core/money'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { perguntaTexto } from '../../ui/dialogs/prompt'
import type { Subject } from '../../ui/dialogs/subject'
import { Toast } from '../../ui/toast'

type Lista = (cortesia: { IDOperadorCortesia: number; MotivoCortesia: string }) => unknown
/** Lists the courtesy, on the screen that asked for it. */
let lista: Lista
let assunto: Subject

export function pedeCortesia(valor: number, depois: Lista): Promise<void> {
  lista = depois
  assunto = { warns: `Cortesia, R$ ${formataValor(valor)}` }
  return finalizaPagamentoCortesia()
}

export async function finalizaPagamentoCortesia(it = indiceUsuarioLogado): Promise<void> {
  if (!authorised(rights.courtesy, 'finalizaPagamentoCortesia', it)) return
  let MotivoCortesia = await perguntaTexto('Motivo?', { assunto })
  while (MotivoCortesia !== null && !MotivoCortesia.trim()) {
    Toast('Motivo inválido')
    MotivoCortesia = await perguntaTexto('Motivo?', { assunto })
  }
  if (MotivoCortesia === null) return
  lista({ IDOperadorCortesia: jsonOperadores[it]!.ID, MotivoCortesia })
}
