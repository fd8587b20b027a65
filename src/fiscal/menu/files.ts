// The three files of the fiscal menu. Each is for a period and stays on the server, which says what became of it.
import type { Parameters } from '../../core/server/address'
import { ChamaServicoAjax, type Service } from '../../core/server/link'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { chamaPeriodoModal, MONTH, ONE_DATE, TWO_DATES } from '../../ui/dialogs/period'
import { tempoFiscal } from '../nfce-status'
import { chamaSeletorDocumentosRelatorioPafNfce, chamaSeletorProdutosRelatorioPafNfce } from './selections'
import { tituloPaf } from './texts'

const titulo = 'Paf NFCe'

/** The parts of the period that was answered last, from the year on. */
let DataGeraArquivoPafNFce: string[] = []
function guardaPeriodo(periodo: string): void {
  DataGeraArquivoPafNFce = periodo.split(/[|-]/)
}

function geraArquivo(servico: Service, Parametros: Parameters, time = tempoFiscal): void {
  ChamaServicoAjax(servico, 'retornachamaWsGeraArquivoPadrao', Parametros, { time })
}

export const retornachamaWsGeraArquivoPadrao = (texto: string): void =>
  chamaMsgDaz('', texto, 'OK', tituloPaf)

// The stock, of all products or of some

export const perguntasGeraArquivo1PafNFCe = (): void =>
  chamaPeriodoModal(
    titulo,
    'respostaPerguntasGeraArquivo1PafNFCe',
    TWO_DATES,
    'Data Inicial',
    undefined,
    'Data Final',
  )

export function respostaPerguntasGeraArquivo1PafNFCe(periodo: string): void {
  guardaPeriodo(periodo)
  chamaMsgDaz(
    'respostaPerguntasGeraArquivo1PafNFCeFinal',
    'Referente ao estoque selecionar por:',
    'Total,Parcial,Cancelar',
    'Estoque',
  )
}

export function respostaPerguntasGeraArquivo1PafNFCeFinal(resposta: string): void {
  if (resposta === 'Parcial') chamaSeletorProdutosRelatorioPafNfce(geraArquivo1)
  else if (resposta !== 'Cancelar') geraArquivo1('')
}

/** It goes through every sale of its period. */
const tempoEstoque = 120000

function geraArquivo1(ListaProdutos: string): void {
  const [Ano, Mes, Dia, AnoFinal, MesFinal, DiaFinal] = DataGeraArquivoPafNFce
  const products = ListaProdutos && { ListaProdutos }
  geraArquivo('geraArquivo1', { Ano, Mes, Dia, AnoFinal, MesFinal, DiaFinal, ...products }, tempoEstoque)
}

// A month's sales to consumers who were identified, all or some

export const perguntasGeraArquivo2PafNFCe = (): void =>
  chamaPeriodoModal(titulo, 'respostaPerguntasGeraArquivo2PafNFCe', MONTH)

export function respostaPerguntasGeraArquivo2PafNFCe(mes: string): void {
  guardaPeriodo(mes)
  chamaMsgDaz(
    'respostaPerguntasGeraArquivo2PafNFCeFinal',
    'Referente as saídas deseja buscar por CPF/CNPJ:',
    'Sim,Não,Cancelar',
    'Saídas Identificadas',
  )
}

export function respostaPerguntasGeraArquivo2PafNFCeFinal(resposta: string): void {
  if (resposta === 'Sim') chamaSeletorDocumentosRelatorioPafNfce(geraArquivo2)
  else if (resposta !== 'Cancelar') geraArquivo2('')
}

function geraArquivo2(ListaCPFs: string): void {
  const [Ano, Mes] = DataGeraArquivoPafNFce
  geraArquivo('geraArquivo2', { Ano, Mes, ListaCPFs })
}

// A day's orders that came from outside

export const perguntasGeraArquivo3PafNFCe = (): void =>
  chamaPeriodoModal(titulo, 'respostaPerguntasGeraArquivo3PafNFCe', ONE_DATE, 'Data Inicial')

export function respostaPerguntasGeraArquivo3PafNFCe(data: string): void {
  const [Ano, Mes, Dia] = data.split('-')
  geraArquivo('geraArquivo3', { Ano, Mes, Dia })
}
