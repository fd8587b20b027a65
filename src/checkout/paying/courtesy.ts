// A courtesy of the house: somebody allows it, and says why.

import { jsonOperadores } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { perguntaTexto } from '../../ui/prompt'
import { Toast } from '../../ui/toast'
import { selecionaFormaDePagamentoFinal } from './rules'

export async function finalizaPagamentoCortesia(it = indiceUsuarioLogado): Promise<void> {
  if (!authorised(rights.courtesy, 'finalizaPagamentoCortesia', it)) return
  let MotivoCortesia = await perguntaTexto('Motivo?')
  while (MotivoCortesia !== null && !MotivoCortesia.trim()) {
    Toast('Motivo inválido')
    MotivoCortesia = await perguntaTexto('Motivo?')
  }
  if (MotivoCortesia === null) return
  selecionaFormaDePagamentoFinal({ IDOperadorCortesia: jsonOperadores[it]!.ID, MotivoCortesia })
}
