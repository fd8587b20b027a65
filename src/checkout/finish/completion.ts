// The sale has its number: it is recorded, the drawer opens, what belongs to it is printed, and the screen is free for
// the next customer.

import { guard } from '../../core/calls'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { callLater } from '../../core/later'
import type { Pedido, VendaEnviada } from '../../core/records/kinds'
import { keep } from '../../core/records/store'
import { ehBalcao, ehCartao } from '../../core/state'
import { danfe } from '../../fiscal/danfe'
import { documentos } from '../../fiscal/documents'
import { atualizaValoresBFN } from '../../fiscal/mei-note'
import { CleanJsonPagamentoTef } from '../../payments/kept'
import { abreGaveta } from '../../printing/cash-desk'
import { imprimiCupomLocal } from '../../printing/device-queue'
import { ImprimirItens } from '../../printing/production'
import { limpaVendasCompleto } from '../../sales/cancel'
import { mostraTroco } from '../../sales/panels/cart-list'
import { adicionaItensPrintMesaCartao } from '../../tables/bill/receipt-items'
import { bloqueiaForm, desbloqueiaForm } from '../../ui/blocking'
import { calculaTotalPagamentoSelecionado } from '../balance'
import { fechaTelaPagamento } from '../opening'
import { numera } from '../records/sale-records'
import { state } from '../state'
import type { Numero } from './order-number'
import { esqueceVendas } from './unanswered'

/** The other documents bring the drawer open when they are printed. */
const opensDrawer: readonly number[] = [documentos.nenhum, documentos.MEI, documentos.ECF]

/** Records a sale under the number that the server gave it. */
export async function registraVenda(venda: VendaEnviada, numero: Numero): Promise<Pedido> {
  const { GUID, Parametros, registros } = venda
  const pedido = numera(registros, numero.ID, numero.IDAleatorio)
  await keep(registros)
  CleanJsonPagamentoTef(registros.jsonCaixa)
  esqueceVendas((other) => other.GUID === GUID)
  if (pedido.tipoDoc === documentos.MEI) atualizaValoresBFN(Parametros)
  if (!Parametros.Repique) printDocument(numero.Comprovante, pedido.tipoDoc, Number(Parametros.TipoDanfeNFCe))
  return pedido
}

/** Ends the sale on the screen under its number, and frees the screen. */
export async function finalizaVendaNumerada(venda: VendaEnviada, numero: Numero): Promise<void> {
  // Nobody touches the sale while the device writes it.
  bloqueiaForm()
  try {
    if (opensDrawer.includes(state.tipoDocPagamentoSelecionado)) abreGaveta()
    const pedido = await registraVenda(venda, numero)
    // Recorded, the sale is over whatever becomes of its papers: nobody may finish it again.
    guard(() => print(pedido))
    finalizaVendaFinal()
  } finally {
    // The next customer's first item may be under the scanner already.
    desbloqueiaForm(1)
  }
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
  if (sold && change > 0) mostraTroco(change)
}

/** Prints the fiscal document on this device's own printer. A failure there undoes no sale. */
function printDocument(Comprovante: string, tipoDoc: number, TipoDanfeNFCe: number): void {
  if (!Comprovante) return
  const once = tipoDoc === documentos.NFCe && TipoDanfeNFCe === danfe.nenhum
  const copies = once ? 1 : (jsonConfiguracoes.ViasDocumentoFiscal ?? 1)
  try {
    for (let copy = 0; copy < copies; copy++) imprimiCupomLocal(Comprovante, tipoDoc)
  } catch (error) {
    console.error(error)
  }
}
