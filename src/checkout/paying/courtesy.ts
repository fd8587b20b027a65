// A courtesy of the house: somebody allows it, and says why.

import { jsonOperadores } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { perguntaTexto } from '../../ui/dialogs/prompt'
import { Toast } from '../../ui/toast'

type Lista = (cortesia: { IDOperadorCortesia: number; MotivoCortesia: string }) => unknown
/** Lists the courtesy, on the screen that asked for it. */
let lista: Lista

export function pedeCortesia(depois: Lista): Promise<void> {
  lista = depois
  return finalizaPagamentoCortesia()
}

export async function finalizaPagamentoCortesia(it = indiceUsuarioLogado): Promise<void> {
  if (!authorised(rights.courtesy, 'finalizaPagamentoCortesia', it)) return
  let MotivoCortesia = await perguntaTexto('Motivo?')
  while (MotivoCortesia !== null && !MotivoCortesia.trim()) {
    Toast('Motivo inválido')
    MotivoCortesia = await perguntaTexto('Motivo?')
  }
  if (MotivoCortesia === null) return
  lista({ IDOperadorCortesia: jsonOperadores[it]!.ID, MotivoCortesia })
}
