// A platform's customer asks for his order to go elsewhere: the operator accepts or refuses, one request at a time.
import { jsonConfiguracoes } from '../../../core/downloaded/settings'
import { ChamaServicoAjax } from '../../../core/server/link'
import { ehNumerico } from '../../../core/text'
import { chamaMsgDaz } from '../../../ui/dialogs/message'
import { motivoDoErro } from '../../replies'
import { chaveDe } from '../in-view'
import type { LinhaEntrega } from '../records'

const status = { pedida: 1, aceita: 2, recusada: 3 } as const

/** The request that is being asked about. No other is, until the server has answered or failed to. */
let perguntada: LinhaEntrega | undefined

/** Puts the first request among these orders to the operator. The server lists each until it has its answer. */
export function exibeMSGBoxMudancaEnderecoIfoodEntregaFacil(linhas: readonly LinhaEntrega[]): void {
  if (perguntada) return
  perguntada = linhas.find(
    ({ StatusTrocaEnderecoEntregaFacil }) => StatusTrocaEnderecoEntregaFacil === status.pedida,
  )
  if (!perguntada) return
  const { IDPedido, TipoRua, NomeRua, Numero, Bairro, Cidade, EnderecoSolicitadoEntregaFacil } = perguntada
  const lines = [
    `Pedido: ${IDPedido} `,
    ' ',
    'Endereço Original:  ',
    `${TipoRua} ${NomeRua}, ${Numero} - ${Bairro}, ${Cidade} `,
    ' ',
    'Endereço Solicitado:  ',
    EnderecoSolicitadoEntregaFacil,
  ]
  chamaMsgDaz(
    'respondePerguntaMudancaEnderecoIfoodEntregaFacil',
    lines.join('\n'),
    'Aceitar,Recusar',
    'Mudança Endereço Ifood',
  )
}

export async function respondePerguntaMudancaEnderecoIfoodEntregaFacil(resposta: string): Promise<void> {
  await ChamaServicoAjax(
    'retornaMudancaEnderecoIfoodEntregaFacil',
    'retornawsRetornaMudancaEnderecoIfoodEntregaFacil',
    {
      IDParceiro: jsonConfiguracoes.IDParceiro,
      ...chaveDe(perguntada!),
      Status: resposta === 'Aceitar' ? status.aceita : status.recusada,
    },
  )
  perguntada = undefined
}

export function retornawsRetornaMudancaEnderecoIfoodEntregaFacil(texto: string): void {
  if (!ehNumerico(texto)) return void chamaMsgDaz(motivoDoErro(texto))
  // A filter may draw the board again before the server is asked anew.
  perguntada!.StatusTrocaEnderecoEntregaFacil = 0
  const done = Number(texto) === 1 ? 'Enviada aprovação com sucesso!' : 'Enviada recusa com sucesso!'
  chamaMsgDaz('chamaAtualizaMapaMesasEntergas', done)
}
