// Sending: the cart goes to the table, the card or the named counter sale that it was entered for, and the terminal is
// free for the next one. An order that got no answer is sent again under its own GUID.
import { abreFechaTelaPagamento } from '../../checkout/opening'
import { guard } from '../../core/calls'
import { ehComanda } from '../../core/downloaded/kinds'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { type Call, ChamaServicoAjax } from '../../core/link'
import { configTerminal, ehBalcao, ehMesaCartao } from '../../core/state'
import { ehNumerico } from '../../core/text'
import { validaCartaoOK } from '../../door/card-check'
import { TemVendaRapida } from '../../door/quick-sale'
import { cancelaOperacaoAtual } from '../../sales/cancel'
import { JCarrinho } from '../../sales/cart'
import { TemVendasCarrinho } from '../../sales/modes'
import {
  chamaFormConferenciaComanda,
  fechafrmVendasConferenciaVertical,
  frmVendasConferenciaVertical,
} from '../../sales/screen/review'
import { state as sale } from '../../sales/state'
import { isShown } from '../../ui/form'
import { chamaMsgDaz } from '../../ui/message'
import { Toast, toastSuccess } from '../../ui/toast'
import { verificaClick } from '../../ui/touch'
import { jsonMesaMovimentacao } from '../account'
import { AdicionaMesa, AdicionaMovimentacao } from './order'
import { finalizaVendaMesa2, perguntouNomeClienteBalcao } from './order-questions'

export function clickFinalizaVendaMesa(tipo = 0): void {
  if (verificaClick()) finalizaVendaMesa(tipo)
}

/** Sends the cart. An order pad shows it first, unless `tipo` is 1; with nothing to send the bill is paid. */
export function finalizaVendaMesa(tipo = 0): void {
  if (ehMesaCartao() && !TemVendasCarrinho()) {
    if (jsonMesaMovimentacao().length) abreFechaTelaPagamento()
    else Toast('Pedido sem produtos')
  } else if (!validaCartaoOK()) return
  else if (!ehComanda() || tipo) finalizaVendaMesa2()
  else if (!isShown(frmVendasConferenciaVertical)) chamaFormConferenciaComanda(ehBalcao() ? 0 : 1)
  else if (ehBalcao()) abreFechaTelaPagamento()
  else finalizaVendaMesa2()
}

const resendTime = 1000
/** The order that was sent last, and when: a second touch doesn't send it again. The next order may follow at once. */
let lastSent = { GuidPedidoMesa: '', at: Number.NEGATIVE_INFINITY }

export function finalizaVendaMesaRetornoPortaria(): void {
  const now = performance.now()
  const { GuidPedidoMesa } = sale
  if (GuidPedidoMesa === lastSent.GuidPedidoMesa && now - lastSent.at < resendTime) return
  lastSent = { GuidPedidoMesa, at: now }
  sobeVendasMesa()
}

function sobeVendasMesa(): void {
  const Parametros = {
    IDParceiro: jsonConfiguracoes.IDParceiro,
    Terminal: configTerminal(),
    jsonItensMesa: JSON.stringify(AdicionaMesa()),
    GuidPedidoMesa: sale.GuidPedidoMesa,
  }
  // The answer says nothing about a cart that has changed since.
  ChamaServicoAjax('FinalizarVendaMesa', 'retornarsobeVendasMesaFinal', Parametros, {
    context: JSON.stringify(JCarrinho),
    takesLate: true,
  })
}

export function retornarsobeVendasMesaFinal(
  texto: string,
  { Parametros, context: sentCart }: Call<string>,
): void {
  const isTheSame =
    Parametros.GuidPedidoMesa === sale.GuidPedidoMesa && sentCart === JSON.stringify(JCarrinho)
  // The waiter has gone on since: the order is either on the server or will be sent again.
  if (!isTheSame) return
  if (ehNumerico(texto)) finalizaVendaMesa4()
  else {
    if (!texto.trim()) Toast('Erro ao subir vendas mesa')
    else {
      if (perguntouNomeClienteBalcao) sale.NomeBalcaoAtual = ''
      chamaMsgDaz(texto)
    }
    if (TemVendaRapida()) cancelaOperacaoAtual()
  }
}

/** The server has the order: what was sold is recorded, and the terminal is free. */
function finalizaVendaMesa4(): void {
  // Whatever fails here, the order is on its way to the guests.
  guard(() => AdicionaMovimentacao('', sale.GuidPedidoMesa))
  if (isShown(frmVendasConferenciaVertical)) fechafrmVendasConferenciaVertical()
  cancelaOperacaoAtual()
  toastSuccess('Pedido enviado!', 1)
}
