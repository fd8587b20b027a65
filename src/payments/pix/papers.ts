// Pix on paper: the code at the foot of a bill or by itself, and the receipt of a payment.
import { dateToTheMinute } from '../../core/dates'
import { formataValor } from '../../core/money'
import type { Caixa, Pedido, RegistrosVenda } from '../../core/records/kinds'
import {
  ChamaPrintContaMesaCartaoImpressoraCaixa,
  ChamaPrintOutrosComprovantesImpressoraCaixa,
} from '../../printing/cash-desk'
import { fli, fliQR, fliRisco, fliTitulo, formataTextoFixo, largeColumns, right } from '../../printing/markup'
import { conta } from '../../tables/bill/state'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import { ehPix } from '../kinds'
import { carregaJsonMercadoPago, ehErro, type QrPix, semErro } from './replies'
import { byProvider, registra, tiposRegistro } from './requests'
import { ehMercadoPago, ehPixItau } from './settings'

function headings(): string[] {
  if (ehPixItau()) return ['PAGUE COM PIX']
  return ehMercadoPago() ? ['PAGUE COM PIX', 'OU MERCADO PAGO'] : ['PAGUE COM', 'MERCADO PAGO']
}

const GeraQrMesa = ({ ID, preferenceId }: QrPix): string =>
  preferenceId
    ? headings().map(fliTitulo).join('') + fliRisco('=') + fliQR(ID) + fliRisco('=')
    : fli(formataTextoFixo('Erro ao gerar QrCode')) + fliRisco('=')

/** Prints a code by itself. `titulo` says what it pays. */
export function GeraPrintQrMP(qr: QrPix, titulo: string): void {
  ChamaPrintContaMesaCartaoImpressoraCaixa(fliRisco('=') + GeraQrMesa(qr))
  Toast(`Qr Code solicitado com sucesso!\n${titulo}`)
}

/** Puts the code that pays it at the foot of the bill that was composed. Without a code the bill stays as it is. */
export async function chamaRegistraMercadoPagoContaMesa(kind: number, Mesa: number): Promise<void> {
  const texto = await registra(tiposRegistro.conta, kind, Mesa, conta.totalContaMercadoPago)
  if (texto === undefined) return
  if (ehErro(texto)) chamaMsgDaz(semErro(texto))
  else conta.txtContaImpressa += GeraQrMesa(carregaJsonMercadoPago(texto))
}

const places: Record<string, (Mesa: number) => string> = {
  1: () => 'BALCAO',
  2: () => 'ENTREGA',
  4: (Mesa) => `CARTAO ${Mesa}`,
}

/** A tip, and money that is paid into a house account, belong to no table or card. */
function placeOf({ telaVenda, Mesa, MesaOriginal, Repique }: Pedido): string {
  if (Mesa === 0 && MesaOriginal === undefined) return Repique ? 'REPIQUE' : 'CREDITO ASSINADA'
  // Paid item by item, an account stands below 0.
  const number = Math.abs(Mesa)
  return places[telaVenda]?.(number) ?? `MESA ${number}`
}

function geraImpressoMP(pedido: Pedido, { IDTipoAplicacao, AplicacaoOK, Valor }: Caixa): string {
  const place = placeOf(pedido)
  return [
    fliRisco('='),
    fliTitulo('comprovante Pgto'),
    fliTitulo(byProvider(Number(IDTipoAplicacao), 'Mercado pago', 'Pix Online')),
    fliRisco('='),
    fli(right(place, largeColumns), true),
    fliRisco('='),
    fli(`Operador: ${pedido.OperadorNome}`),
    fli(`Pedido: ${pedido.ID}`),
    fli(`Caixa: ${pedido.IDCaixa}`),
    fli(`Data: ${dateToTheMinute(pedido.Data)}`),
    fliRisco('-'),
    fliTitulo(AplicacaoOK ? 'COM Integracao' : 'NAO Integrado'),
    fliRisco('-'),
    fli(`Valor: ${right(formataValor(Valor), 13)}`, true),
    fliRisco('='),
  ].join('')
}

export function chamaImprimirComprovantesMP({ jsonPedido: [pedido], jsonCaixa }: RegistrosVenda): void {
  for (const pagamento of jsonCaixa)
    if (ehPix(pagamento.IDTipoAplicacao))
      ChamaPrintOutrosComprovantesImpressoraCaixa(geraImpressoMP(pedido, pagamento))
}
