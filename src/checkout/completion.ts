// The sale has its number: it is recorded, the drawer opens, what belongs to it is printed, and the screen is free for
// the next customer.
import { desbloqueiaForm } from '../core/blocking'
import { callLater } from '../core/later'
import { formataValor } from '../core/money'
import type { Pedido } from '../core/records/kinds'
import { keep } from '../core/records/store'
import { ehBalcao } from '../core/state'
import { danfe } from '../fiscal/danfe'
import { documentos } from '../fiscal/documents'
import { atualizaValoresBFN } from '../fiscal/mei-note'
import { abreGaveta } from '../printing/cash-desk'
import { configImpressoraLocal, imprimiCupomLocal } from '../printing/device-queue'
import { ImprimirItens } from '../printing/production'
import { limpaVendasCompleto } from '../sales/cancel'
import { retNomeBalcaoAtual } from '../tables/account'
import { adicionaItensPrintMesaCartao } from '../tables/receipt-items'
import { jsonConfiguracoes } from '../terminal/settings'
import { Toast } from '../ui/toast'
import { calculaTotalPagamentoSelecionado } from './balance'
import { adicionaItens } from './item-records'
import { fechaTelaPagamento } from './opening'
import { adicionaGuid } from './order-record'
import { adicionaPagamentos } from './payment-records'
import { state } from './state'

/** These leave the drawer shut: the money went another way, or the fiscal printer opens it. */
const opensDrawer: readonly number[] = [documentos.nenhum, documentos.MEI, documentos.ECF]

/** Ends a sale under the number that the server gave it. */
export async function finalizaVendaNumerada(
  ID: number,
  IDAleatorio: number,
  Comprovante: string,
): Promise<void> {
  const { tipoDocPagamentoSelecionado: tipoDoc, TipoDanfeNFCe, emRepique } = state
  if (tipoDoc === documentos.MEI) atualizaValoresBFN()
  if (opensDrawer.includes(tipoDoc)) abreGaveta()
  await chamafinalizaVendaFinal3(ID, IDAleatorio)
  if (!emRepique) printDocument(Comprovante, tipoDoc, TipoDanfeNFCe)
}

/** Records the sale, and frees the screen. */
async function chamafinalizaVendaFinal3(ID: number, IDAleatorio: number): Promise<void> {
  const pedido = adicionaGuid(ID, IDAleatorio)
  const ofCounter = ehBalcao() && !retNomeBalcaoAtual() && !state.emRepique
  await keep({
    jsonPedido: [pedido],
    jsonCaixa: adicionaPagamentos(pedido),
    ...(ofCounter && adicionaItens(pedido)),
  })
  adicionaItensPrintMesaCartao()
  finalizaVendaFinal(pedido)
}

function finalizaVendaFinal(pedido: Pedido): void {
  const { trocoRealPagamentoSelecionado: change } = calculaTotalPagamentoSelecionado()
  if (ehBalcao()) ImprimirItens()
  if (pedido.Repique) callLater('imprimeComprovateRepiqueLocal')
  if (pedido.opcaoImprimiCupomBNF) callLater('imprimeCupomBalcaoNFCM')
  const sold = !state.emRepique
  fechaTelaPagamento()
  limpaVendasCompleto()
  // The next customer's first item may be under the scanner already.
  desbloqueiaForm(1)
  // The screen is the next customer's by now, while the change is still being counted.
  if (sold && change > 0) Toast(`Troco: R$ ${formataValor(change)}`)
}

/** Prints the fiscal document on this device's own printer. A failure there undoes no sale. */
function printDocument(Comprovante: string, tipoDoc: number, TipoDanfeNFCe: number): void {
  if (!Comprovante || configImpressoraLocal() <= 0) return
  const once = tipoDoc === documentos.NFCe && TipoDanfeNFCe === danfe.nenhum
  const copies = once ? 1 : (jsonConfiguracoes.ViasDocumentoFiscal ?? 1)
  try {
    for (let copy = 0; copy < copies; copy++) imprimiCupomLocal(Comprovante, tipoDoc)
  } catch (error) {
    console.error(error)
  }
}
