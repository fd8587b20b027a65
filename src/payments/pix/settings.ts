// Which Pix the venue prints on its bills.
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { aplicacoes } from '../kinds'

const aplicacaoPix = (): number => Number(jsonConfiguracoes.IDTipoAplicacao ?? 0)

export const temAplicacaoPix = (): boolean => aplicacaoPix() > 0

export const ehMercadoPago = (): boolean => Boolean(jsonConfiguracoes.MercadoPago)

/** The bank's Pix. Its keys are the server's business: here they only have to be there. */
export const ehPixItau = (): boolean =>
  temAplicacaoPix() &&
  aplicacaoPix() !== aplicacoes.mercadoPago &&
  Boolean(jsonConfiguracoes.ConexaoItauAccessKey && jsonConfiguracoes.ConexaoItauSecretKey)

/** The integration that charges a printed bill; absent where bills carry no code. */
export function aplicacaoDaConta(): number | undefined {
  if (ehPixItau()) return aplicacaoPix()
  return temAplicacaoPix() && ehMercadoPago() ? aplicacoes.mercadoPago : undefined
}
