// Who gets the fiscal document of the sale: a CPF or CNPJ that was typed, or somebody the venue knows.
import { chamaSelecionaSaldoAssinadasFinal } from '../checkout/finish/finish'
import { carregaHeaderBarPagamento } from '../checkout/screen/screen'
import { state } from '../checkout/state'
import { validarCPFouCNPJ } from '../core/documents'
import type { Flag } from '../core/downloaded/records'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { ehEntrega } from '../core/state'
import { capitalize } from '../core/text'
import { chamaTecladoNumericoModal } from '../ui/dialogs/keypad'
import { keypadFor } from '../ui/dialogs/keypad-for'
import { chamaMsgDaz } from '../ui/dialogs/message'
import { Toast } from '../ui/toast'
import { danfe, documentos } from './kinds'
import type { EnderecoNFe } from './recipient/rules'
import { usaMesmoConsumidor } from './recipient/screen'
import { chamaClienteNfceEmail } from './recipient/search'
import { identifica } from './recipient/state'

export interface ClienteNfce {
  ID: number
  GUID: string
  CPF: string
  /** The document carries the number. */
  ComCPF: Flag
  Nome: string
  Email: string
  DDD: string
  Telefone: string

  // For an NF-e
  JsonEnderecos: EnderecoNFe[]
  TipoContribuinte?: number
  IE?: string
  InfoComplementar?: string
}

/** The number that the document carries, only its digits; empty for none. */
export let CPFConsumidor = ''
/** The registered consumer, as the first of the list; empty for none. */
export let JSONClienteNfceEmail: ClienteNfce[] = []

export function iniciaCpfEmailConsumidor(): void {
  CPFConsumidor = ''
  JSONClienteNfceEmail = []
}

/** The sale is for whoever has this number; a registered consumer brings more than that. */
export function defineConsumidor(CPF: string, registered?: ClienteNfce): void {
  CPFConsumidor = CPF
  JSONClienteNfceEmail = registered ? [registered] : []
  carregaHeaderBarPagamento()
}

/** The venue keeps a register of its consumers. A delivery has its customer already. */
const cadastraConsumidores = (): boolean => Number(jsonConfiguracoes.PedirCPFAvancado) > 0 && !ehEntrega()

type Resposta = 'defineCPFConsumidor' | 'defineCPFConsumidorPedirCPF'
const answers = ['defineCPFConsumidor', 'defineCPFConsumidorPedirCPF'] as const
keypadFor({ answer: answers, title: 'Consumidor', icon: 'usuario_branco.png', maximum: 18 })
keypadFor({ answer: 'chamaClienteNfceEmail', letters: true, maximum: 100 })

/** Asks for something that a consumer is looked for by. */
const perguntaBusca = (resposta: Resposta, placeHolder: string): void =>
  chamaTecladoNumericoModal(resposta, placeHolder, 'chamaClienteNfceEmail', CPFConsumidor, '', 0, true)

export function ClickChamaTecladoCPF(resposta: Resposta = 'defineCPFConsumidor'): void {
  if (cadastraConsumidores()) perguntaBusca(resposta, 'Nome, CPF/CNPJ, Tel')
  else chamaTecladoNumericoModal(resposta, 'CPF / CNPJ', '', CPFConsumidor)
}

/** Takes what was typed, and goes on once the consumer is settled. Nothing typed is nobody. */
export function defineCPFConsumidor(texto: string, depois?: () => void): void {
  const document = texto.replace(/[./-]/g, '').trim()
  if (document && cadastraConsumidores()) {
    identifica({ nfe: false, email: false }, depois)
    chamaClienteNfceEmail(texto)
  } else if (!document || validarCPFouCNPJ(document)) {
    defineConsumidor(document)
    depois?.()
  } else Toast('CPF/CNPJ inválido')
}

// The question of every sale, where the document or the venue asks for a consumer

/** A delivery was asked for its consumer when it was taken. */
export function pedeConsumidor(): boolean {
  const { tipoDocPagamentoSelecionado: tipoDoc, TipoDanfeNFCe } = state
  const simply = Boolean(jsonConfiguracoes.PedirCPF) && !cadastraConsumidores()
  const asks = simply || tipoDoc === documentos.NFe || TipoDanfeNFCe === danfe.email
  return asks && tipoDoc !== documentos.MEI && !ehEntrega()
}

/** An NF-e, and an NFC-e that goes by e-mail, need more than a number: somebody the venue knows. */
function exigeCadastro(): boolean {
  const { tipoDocPagamentoSelecionado: tipoDoc, TipoDanfeNFCe } = state
  return tipoDoc === documentos.NFe || (tipoDoc === documentos.NFCe && TipoDanfeNFCe === danfe.email)
}

export function perguntaConsumidor(): void {
  if (exigeCadastro()) {
    const nfe = state.tipoDocPagamentoSelecionado === documentos.NFe
    identifica({ nfe, email: state.TipoDanfeNFCe === danfe.email }, chamaSelecionaSaldoAssinadasFinal)
    perguntaMesmoConsumidor(() => perguntaBusca('defineCPFConsumidorPedirCPF', 'CPF,CNPJ,Email,Etc...'))
  } else ClickChamaTecladoCPF('defineCPFConsumidorPedirCPF')
}

export function defineCPFConsumidorPedirCPF(texto: string): void {
  if (exigeCadastro()) chamaClienteNfceEmail(texto)
  else defineCPFConsumidor(texto, chamaSelecionaSaldoAssinadasFinal)
}

let outroConsumidor: () => void

/** Offers the consumer who was identified before; without one, or for another, the given step runs. */
export function perguntaMesmoConsumidor(outro: () => void): void {
  outroConsumidor = outro
  if (JSONClienteNfceEmail.length)
    chamaMsgDaz(
      'respondeClienteNovoRecebimentoNfce',
      'Cliente já identificado. Deseja utilizar o mesmo?',
      'Sim,Não,Cancelar',
      'Cliente NFe',
      { about: capitalize(JSONClienteNfceEmail[0]?.Nome) },
    )
  else outro()
}

export function respondeClienteNovoRecebimentoNfce(resposta: string): void {
  if (resposta === 'Sim') usaMesmoConsumidor()
  else if (resposta === 'Não') outroConsumidor()
}
