// The sale has its number: it is recorded, the drawer opens, what belongs to it is printed, and the screen is free for
// the next customer.
import { desbloqueiaForm } from '../core/blocking'
import { guard } from '../core/calls'
import { callLater } from '../core/later'
import type { Pedido } from '../core/records/kinds'
import { keep } from '../core/records/store'
import { ehBalcao, ehCartao } from '../core/state'
import { danfe } from '../fiscal/danfe'
import { documentos } from '../fiscal/documents'
import { atualizaValoresBFN } from '../fiscal/mei-note'
import { abreGaveta } from '../printing/cash-desk'
import { configImpressoraLocal, imprimiCupomLocal } from '../printing/device-queue'
import { ImprimirItens } from '../printing/production'
import { limpaVendasCompleto } from '../sales/cancel'
import { mostraTroco } from '../sales/cart-list'
import { retNomeBalcaoAtual } from '../tables/account'
import { adicionaItensPrintMesaCartao } from '../tables/receipt-items'
import { jsonConfiguracoes } from '../terminal/settings'
import { calculaTotalPagamentoSelecionado } from './balance'
import { adicionaItens } from './item-records'
import { fechaTelaPagamento } from './opening'
import { adicionaGuid } from './order-record'
import { adicionaPagamentos } from './payment-records'
import { state } from './state'

/** The other documents bring the drawer open when they are printed. */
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
  // Recorded, the sale is over whatever becomes of its papers: nobody may finish it again.
  guard(() => print(pedido))
  finalizaVendaFinal()
}

function print(pedido: Pedido): void {
  adicionaItensPrintMesaCartao()
  if (ehBalcao()) ImprimirItens()
  if (pedido.Repique) callLater('imprimeComprovateRepiqueLocal')
  if (pedido.opcaoImprimiCupomBNF) callLater('imprimeCupomBalcaoNFCM')
  const { ImprimirFreePassBalcao, ImprimirFreePassCartao } = jsonConfiguracoes
  if ((ehBalcao() && ImprimirFreePassBalcao) || (ehCartao() && ImprimirFreePassCartao))
    callLater('imprimeComprovanteFreePass')
}

function finalizaVendaFinal(): void {
  const { trocoRealPagamentoSelecionado: change } = calculaTotalPagamentoSelecionado()
  const sold = !state.emRepique
  fechaTelaPagamento(false)
  limpaVendasCompleto()
  // The next customer's first item may be under the scanner already.
  desbloqueiaForm(1)
  if (sold && change > 0) mostraTroco(change)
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
