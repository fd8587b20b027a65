// After the night the cards that were paid are forgotten: the exit lets none of them out any more.
import { rights } from '../../core/downloaded/rights'
import { ChamaServicoAjax } from '../../core/server/link'
import { ehNumerico } from '../../core/text'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { toastFailure, toastSuccess } from '../../ui/toast'

export function PerguntaLimparPortaria(it = indiceUsuarioLogado): void {
  if (!authorised(rights.clearDoorDesk, 'PerguntaLimparPortaria', it)) return
  chamaMsgDaz(
    'respondeLimparPortaria',
    'Esta operação irá limpar completamente as informações de comandas recebidos no sistema, não sendo mais possível validá-las na saída da portaria, deseja mesmo realizar esta operação?',
    'Sim,Não',
    'Limpar Registros?',
    { takes: 'Todas as comandas recebidas' },
  )
}

export function respondeLimparPortaria(resposta: string): void {
  if (resposta === 'Sim') ChamaServicoAjax('LimparPortariaRecebida', 'retornaLimparPortaria')
}

export function retornaLimparPortaria(texto: string): void {
  if (ehNumerico(texto)) toastSuccess('Limpeza efetuada com sucesso!')
  else toastFailure(texto)
}
