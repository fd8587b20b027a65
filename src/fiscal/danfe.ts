// How the consumer gets an NFC-e or an NF-e: on paper, by e-mail, or not at all.

import { frmVisualizaCupons } from '../cash/orders/screen'
import { iniciaPagamento2 } from '../checkout/finish/finish'
import { state } from '../checkout/state'
import { rights } from '../core/downloaded/rights'
import { ehEntrega } from '../core/state'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'
import { chamaMsgDaz } from '../ui/dialogs/message'
import { isShown } from '../ui/form'
import { danfe, documentos } from './kinds'
import { nfceOffLine } from './nfce-status'
import { iniciaNfeEntrega } from './recipient/delivery'
import { voltaTipoDanfeNFCeReimprimir } from './reprint'

const isNFe = (): boolean => state.tipoDocPagamentoSelecionado === documentos.NFe

/** Settles it for the sale that is being finished. An NF-e is only issued by whoever may. */
export function escolheDanfe(): void {
  if (isNFe()) verficaAcessoRecebeNfe()
  else iniciaPagamento11()
}

export function verficaAcessoRecebeNfe(it = indiceUsuarioLogado): void {
  if (authorised(rights.issueNFe, 'verficaAcessoRecebeNfe', it)) iniciaPagamento11()
}

function iniciaPagamento11(): void {
  if ((isNFe() && !ehEntrega()) || state.TipoDanfeNFCe === danfe.pergunta)
    perguntaTipoDocNFCeFinal(state.tipoDocPagamentoSelecionado)
  else defineTipoDocNfceFinal(state.TipoDanfeNFCe)
}

export function perguntaTipoDocNFCeFinal(tipoDoc: number): void {
  // Without a connection nothing can be sent.
  if (tipoDoc !== documentos.NFe && nfceOffLine()) defineTipoDocNfceFinal(danfe.impresso)
  else {
    const name = tipoDoc === documentos.NFe ? 'NFE' : 'NFCe'
    // "Nenhum" goes on without a paper, and "Sair" doesn't go on: they don't stand side by side.
    chamaMsgDaz('respostaPerguntaTipoDocNFCe', `Danfe ${name} por?`, 'Impresso,Nenhum,Email,Sair', name)
  }
}

export function respostaPerguntaTipoDocNFCe(resposta: string): void {
  if (resposta === 'Sair') return
  defineTipoDocNfceFinal(
    resposta === 'Email' ? danfe.email : resposta === 'Nenhum' ? danfe.nenhum : danfe.impresso,
  )
}

function defineTipoDocNfceFinal(TipoDanfeNFCe: number): void {
  if (isShown(frmVisualizaCupons)) return void voltaTipoDanfeNFCeReimprimir(TipoDanfeNFCe)
  state.TipoDanfeNFCe = TipoDanfeNFCe
  if (ehEntrega() && isNFe()) iniciaNfeEntrega(iniciaPagamento2)
  else iniciaPagamento2()
}
