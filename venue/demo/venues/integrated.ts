// The bar with every way of paying that the server or a program on the PC takes, and with a Pix code on its bills.
import { tiposPagamento } from '../../../src/core/downloaded/payment-kinds'
import { aplicacoes } from '../../../src/payments/kinds'
import { blue, form, paymentForms, teal } from '../payment-forms'
import type { DemoVenue } from './kind'

const { credito, pix } = tiposPagamento

export const integrated: DemoVenue = {
  title: 'bar com Pix na conta e pagamentos integrados',
  settings: { IDTipoAplicacao: aplicacoes.mercadoPago, MercadoPago: true },
  prepare: (venue) =>
    venue.put(
      paymentForms,
      form(10, 'Pix Shipay', pix, teal, { IDTipoAplicacao: aplicacoes.shipay }),
      form(11, 'ElginPay', credito, blue, { IDTipoAplicacao: aplicacoes.elginPay, ElginPay: 1 }),
      form(12, 'Point', credito, blue, {
        IDTipoAplicacao: aplicacoes.mercadoPagoPoint,
        NomeBandeiraTef: 'credit_card',
      }),
    ),
}
