// The service charge is put on marked items, or taken off them: always on the whole of an item.

import { rights } from '../../core/downloaded/rights'
import type { Call } from '../../core/server/link'
import { capitalize, ehNumerico } from '../../core/text'
import { servicoDaCasa } from '../../sales/service'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { toastFailure } from '../../ui/toast'
import { nenhumaAcaoRealizada, wasDone } from '../changes'
import { releContaMudada } from '../opening/movement'
import type { ItemEnviado } from '../state'
import { itensMarcados } from './marks'
import { pedeMudanca, quemPede, temItensMarcados } from './requests'
import { carregaListaMesaFuncoes } from './rows'
import { resumoDosItens } from './summary'

/** The buttons that confirm look the same: the blank tells that it is a removal. */
const confirms = { insert: 'OK', remove: 'OK ' }

export const perguntaIncluiOuRemoveServicoItem = (): void =>
  chamaMsgDaz(
    'respostaperguntaIncluiOuRemoveServicoItem',
    'Deseja Incluir ou Remover o Serviço?',
    'Incluir,Remover,Cancelar',
    'Serviço',
    { about: resumoDosItens(itensMarcados()) },
  )

export function respostaperguntaIncluiOuRemoveServicoItem(resposta: string): void {
  if (resposta === 'Incluir') insereServicoItemFinal()
  else if (resposta === 'Remover') removeServicoItemFinal()
  else if (resposta === confirms.insert) chamaWsInsereServicoItens()
  else if (resposta === confirms.remove) chamaWsRemoveServicoItens()
}

const nothingMarked = 'Nenhum Item Selecionado!'

export function insereServicoItemFinal(it = indiceUsuarioLogado): void {
  if (temItensMarcados(nothingMarked) && authorised(rights.serviceOfItem, 'insereServicoItemFinal', it))
    confirmaServico('inserido', confirms.insert)
}

export function removeServicoItemFinal(it = indiceUsuarioLogado): void {
  if (temItensMarcados(nothingMarked) && authorised(rights.serviceOfItem, 'removeServicoItemFinal', it))
    confirmaServico('removido', confirms.remove)
}

function confirmaServico(done: string, confirm: string): void {
  const several = itensMarcados().filter(({ Qtde }) => Qtde > 1)
  if (!several.length) {
    respostaperguntaIncluiOuRemoveServicoItem(confirm)
    return
  }
  const warning = [
    'Um dos produtos selecionados possui mais de uma quantidade.',
    `Dessa maneira o serviço será ${done} em todas.`,
    ...several.map(({ Item, Nome }) => `Produto: ${Item} (${capitalize(Nome)})`),
  ]
  chamaMsgDaz(
    'respostaperguntaIncluiOuRemoveServicoItem',
    warning.join('\n'),
    `${confirm},Cancelar`,
    'Serviço',
    'warns',
  )
}

/** What becomes of the items. */
type Change = Pick<ItemEnviado, 'Servico'> & Partial<Pick<ItemEnviado, 'ValorServico'>>

function chamaWsInsereServicoItens(): void {
  const Servico = servicoDaCasa()
  const Parametros = { ...quemPede(), Servico, JsonInserirServicoItem: JSON.stringify(itensMarcados()) }
  const change: Change = { Servico: 1, ValorServico: Servico }
  pedeMudanca('Inclusão do serviço', 'insereServicoItens', 'retornachamaWsServicoItens', Parametros, change)
}

function chamaWsRemoveServicoItens(): void {
  const Parametros = { JsonRemoverServicoItem: JSON.stringify(itensMarcados()), ...quemPede() }
  const change: Change = { Servico: 0 }
  pedeMudanca('Remoção do serviço', 'removeServicoItens', 'retornachamaWsServicoItens', Parametros, change)
}

export function retornachamaWsServicoItens(texto: string, { context: change }: Call<Change>): void {
  if (!ehNumerico(texto)) nenhumaAcaoRealizada(texto)
  else if (!wasDone(texto)) toastFailure(texto)
  else {
    for (const item of itensMarcados()) Object.assign(item, change)
    carregaListaMesaFuncoes()
    chamaMsgDaz('', `Serviço ${change.Servico ? 'inserido' : 'removido'} com sucesso!`, 'Ok', 'Serviço', {
      about: resumoDosItens(itensMarcados()),
    })
    releContaMudada('mostraItensRelidos')
  }
}
