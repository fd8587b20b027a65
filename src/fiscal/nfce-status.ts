// Whether the venue issues its NFC-e documents online. The payment screen asks each time that it opens.

import { callByName, follow } from '../core/calls'
import { jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import type { Name, Taking } from '../core/names'
import { type Call, ChamaServicoAjax } from '../core/server/link'
import { flag, type Read, readAll, shape } from '../core/shape'
import { configTerminal } from '../core/state'
import { chamaMsgDaz } from '../ui/dialogs/message'

const StatusNFCe = shape({ OffLine: flag })
let JsonStatusNFCe: Read<typeof StatusNFCe>[] = [{ OffLine: 0 }]

export function defineNFCeOffLine(OffLine: boolean): void {
  JsonStatusNFCe = [{ OffLine }]
}

/** How long a request about fiscal matters waits for its answer. */
export const tempoFiscal = 8000

/** Asks how the documents are issued, and goes on with the named function. A terminal without them goes on at once. */
export function chamaWschamaSelecionaNFCeStatus<N extends Name>(funcaoRet: N & Taking<N, []>): void {
  if (jsonConfiguracoesTerminal.NFCE) {
    const Parametros = { IDTerminal: configTerminal() }
    ChamaServicoAjax('selecionaStatusNFCe', 'retornachamaWschamaSelecionaNFCeStatus', Parametros, {
      context: funcaoRet as Name,
      time: tempoFiscal,
    })
  } else {
    defineNFCeOffLine(false)
    ;(callByName as (name: Name) => void)(funcaoRet)
  }
}

export function retornachamaWschamaSelecionaNFCeStatus(texto: string, { context }: Call<Name>): void {
  if (texto.trim() && !texto.startsWith('ERRO')) {
    JsonStatusNFCe = readAll(StatusNFCe, texto)
    follow(context)
  } else chamaMsgDaz(texto.trim() || 'Erro ao selecionar Status NFCe')
}

export const nfceOffLine = (): boolean => Boolean(JsonStatusNFCe[0]?.OffLine)
