// Who gets the fiscal document of the sale: a CPF or CNPJ that was typed, or somebody the venue knows.
import { chamaSelecionaSaldoAssinadasFinal } from '../checkout/finish/finish'
import { carregaHeaderBarPagamento } from '../checkout/screen/screen'
import { state } from '../checkout/state'
import { validarCNPJ, validarCPF } from '../core/documents'
import type { Flag } from '../core/downloaded/records'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { callLater } from '../core/later'
import type { Name, Taking } from '../core/names'
import { chamaTecladoNumericoModal } from '../ui/keypad'
import { keypadFor } from '../ui/keypad-for'
import { Toast } from '../ui/toast'
import { verificaClick } from '../ui/touch'
import { danfe } from './danfe'
import { documentos } from './documents'

export interface ClienteNfce {
  ID: number
  GUID: string
  CPF: string
  /** The document carries the number. */
  ComCPF: Flag
  Nome: string
  Email: string
}

/** The number typed, only its digits; empty for none. */
export let CPFConsumidor = ''
/** The registered consumer, as the first of the list; empty for none. */
export let JSONClienteNfceEmail: ClienteNfce[] = []

export function iniciaCpfEmailConsumidor(): void {
  CPFConsumidor = ''
  JSONClienteNfceEmail = []
}

const answers = ['defineCPFConsumidor', 'defineCPFConsumidorPedirCPF'] as const
keypadFor({ answer: answers, title: 'Consumidor', icon: 'usuario_branco.png', maximum: 18 })

export function ClickChamaTecladoCPF(): void {
  if (verificaClick()) ChamaTecladoCPF()
}

/** Asks for the consumer, and hands what is typed to the named step. */
export function ChamaTecladoCPF<N extends Name = 'defineCPFConsumidor'>(
  resposta: N & Taking<N, [string]> = 'defineCPFConsumidor' as N & Taking<N, [string]>,
): void {
  chamaTecladoNumericoModal<N>(resposta, 'CPF / CNPJ', '', CPFConsumidor)
}

/** Takes the number typed; nothing is nobody. Whether it can stand on a document. */
export function defineCPFConsumidor(texto: string): boolean {
  const document = texto.replace(/[./-]/g, '').trim()
  const valid = !document || validarCPF(document) || validarCNPJ(document)
  if (valid) {
    CPFConsumidor = document
    carregaHeaderBarPagamento()
  } else Toast('CPF/CNPJ inválido')
  return valid
}

// The question of every sale, where the document or the venue asks for a consumer

export function pedeConsumidor(): boolean {
  const { tipoDocPagamentoSelecionado: tipoDoc, TipoDanfeNFCe } = state
  const { PedirCPF, PedirCPFAvancado } = jsonConfiguracoes
  const simply = Boolean(PedirCPF) && !(Number(PedirCPFAvancado) >= 1)
  return tipoDoc !== documentos.MEI && (simply || tipoDoc === documentos.NFe || TipoDanfeNFCe === danfe.email)
}

/** An NF-e, and an NFC-e that goes by e-mail, need more than a number: somebody the venue knows. */
export function perguntaConsumidor(): void {
  const { tipoDocPagamentoSelecionado: tipoDoc, TipoDanfeNFCe } = state
  const byEmail = tipoDoc === documentos.NFCe && TipoDanfeNFCe === danfe.email
  if (tipoDoc === documentos.NFe || byEmail) callLater('chamaClienteNfceEmail')
  else ChamaTecladoCPF('defineCPFConsumidorPedirCPF')
}

export function defineCPFConsumidorPedirCPF(texto: string): void {
  if (defineCPFConsumidor(texto)) chamaSelecionaSaldoAssinadasFinal()
}
