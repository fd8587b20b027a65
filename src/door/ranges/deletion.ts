// Deleting the chosen range of cards, or all of them: somebody allows it, and says why.
import { guard } from '../../core/calls'
import { jsonOperadores } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { ChamaServicoAjax } from '../../core/server/link'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { perguntaTexto } from '../../ui/dialogs/prompt'
import { Toast, toastSuccess } from '../../ui/toast'
import { mudouGerados } from './replies'
import { chamaGerarCartoes, GrdGerarCartoes, sequenciaEscolhida } from './screen'

const everyRange = -1

export function chamaExcluirSequencia(it = indiceUsuarioLogado): void {
  if (!authorised(rights.deleteGeneratedCards, 'chamaExcluirSequencia', it)) return
  const { ID, Inicio, Fim } = sequenciaEscolhida()
  guard(() => perguntaExcluirGerados(`Excluir a sequencia de ${Inicio} a ${Fim}?`, ID, it))
}

export function chamaExcluirSequenciaTodas(it = indiceUsuarioLogado): void {
  if (!GrdGerarCartoes.records.length) Toast('Nenhuma sequencia gerada!')
  else if (authorised(rights.deleteGeneratedCards, 'chamaExcluirSequenciaTodas', it))
    guard(() => perguntaExcluirGerados('Excluir todas sequencias?', everyRange, it))
}

async function perguntaExcluirGerados(question: string, ID: number, it: number): Promise<void> {
  const Motivo = await perguntaTexto(`${question} Digite o motivo abaixo!`, { assunto: 'takes' })
  if (Motivo?.trim())
    ChamaServicoAjax('excluirGerados', 'retornaExcluirGerados', {
      IDParceiro: jsonConfiguracoes.IDParceiro,
      ID,
      IDOperador: jsonOperadores[it]?.ID,
      Motivo,
    })
  else if (Motivo !== null) {
    Toast('Digite um motivo para cancelamento')
    await perguntaExcluirGerados(question, ID, it)
  }
}

export function retornaExcluirGerados(texto: string): void {
  if (!mudouGerados(texto, 'Erro ao excluir sequencia!')) return
  toastSuccess('Cancelamento OK')
  chamaGerarCartoes()
}
