// The reports of past closings, printed again. Nobody is logged in here: the server checks whoever asks.
import { dateTime, type Read, readAll, shape, text } from '../../core/shape'
import './reprint.css'
import { readableDate } from '../../core/dates'
import { jsonConfiguracoesTerminal } from '../../core/downloaded/settings'
import { ehPDV } from '../../core/downloaded/terminal-kind'
import { ChamaServicoAjax } from '../../core/server/link'
import { ImpressoraLocal } from '../../device/own-printer'
import { entregaCredenciais } from '../../terminal/operator-prompt'
import { logar } from '../../terminal/operators'
import { chamaListaModal } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { html, type Markup } from '../../ui/html'
import { Toast } from '../../ui/toast'
import { SessaoDeCaixa } from '../session'
import { falhaAoImprimir, imprimeRelatorio } from './report'

const CaixaFechado = shape({
  ...SessaoDeCaixa.fields,
  DataFechamento: dateTime,
  NomeOperadorAbertura: text,
  NomeOperadorFechamento: text,
})
type CaixaFechado = Read<typeof CaixaFechado>

let jsonUltimosFechamentos: CaixaFechado[] = []

export function perguntaTipoImpressaoFechamento(): void {
  if (ehPDV())
    chamaMsgDaz(
      'respostaTipoImpressaoFechamento',
      'Imprimir último fechamento?',
      'Sim,Outro,Cancelar',
      'Impressão de Fechamento',
    )
  else chamaMsgDaz('Função disponível somente no caixa!')
}

export function respostaTipoImpressaoFechamento(resposta: string): void {
  if (resposta === 'Outro') logar('chamaselecionarUltimosFechamentos')
  else if (resposta !== 'Cancelar') logar('chamaImpressaoUltimoFechamento')
}

export function chamaImpressaoUltimoFechamento(): void {
  ChamaServicoAjax('reimprimiUltimoFechamentoNew', 'retornachamaImpressaoUltimoFechamento', {
    IDPDV: jsonConfiguracoesTerminal.IDPDV,
    ...entregaCredenciais(),
    ImpressoraLocal: ImpressoraLocal(),
  })
}

export const retornachamaImpressaoUltimoFechamento = (texto: string): void =>
  imprimeRelatorio(texto, 'Reimpressao OK')

export function chamaselecionarUltimosFechamentos(): void {
  ChamaServicoAjax('selecionarUltimosFechamentos', 'retornachamaselecionarUltimosFechamentos', {
    IDPDV: jsonConfiguracoesTerminal.IDPDV,
    ...entregaCredenciais(),
  })
}

export function retornachamaselecionarUltimosFechamentos(texto: string): void {
  if (!texto.trim()) Toast(falhaAoImprimir)
  else if (/^\s*Erro/i.test(texto)) Toast(texto.split(';')[1] || 'Erro ao selecionar fechamento')
  else {
    jsonUltimosFechamentos = readAll(CaixaFechado, texto)
    chamaListaModal('selecionaFechamentoImprimir', 'Fechamentos')
  }
}

const linesOf = (caixa: CaixaFechado): string[] => [
  `Abertura.....: ${readableDate(caixa.Data)}`,
  `Fechamento...: ${readableDate(caixa.DataFechamento)}`,
  `OP Abertura..: ${caixa.NomeOperadorAbertura}`,
  `OP Fechamento: ${caixa.NomeOperadorFechamento}`,
  `Periodo......: ${caixa.Periodo}`,
  `N Caixa......: ${caixa.IDCaixa}`,
  `N fechamento.: ${caixa.ID}`,
]

const FormataListaFechamentos = (caixa: CaixaFechado): Markup =>
  html`<span class="past-closing">${linesOf(caixa).join('\n')}</span>`

listKind('selecionaFechamentoImprimir', {
  rows: () => jsonUltimosFechamentos,
  text: (caixa) => linesOf(caixa).join(' '),
  mark: () => '',
  row: FormataListaFechamentos,
})

export function selecionaFechamentoImprimir(it: number): void {
  ChamaServicoAjax('reimprimiFechamentoSelecionadoNew', 'retornachamareimprimiFechamentoSelecionado', {
    JsonAbertura: JSON.stringify([jsonUltimosFechamentos[it]]),
    ImpressoraLocal: ImpressoraLocal(),
  })
}

export const retornachamareimprimiFechamentoSelecionado = retornachamaImpressaoUltimoFechamento
