// Which promoter brought the guests of a table or card: what they consume counts for his commission.
import { type Call, ChamaServicoAjax } from '../../core/link'
import { stored } from '../../core/storage'
import { atualizaInfoVenda } from '../../sales/panels/info'
import { state as sale } from '../../sales/state'

export function consultaTemPromoterMesaCartao(Mesa: number): void {
  ChamaServicoAjax(
    'retornaTemPromoterMesaCartao',
    'retornaRetornaTemPromoterMesaCartao',
    { Mesa },
    { screen: 'free', takesLate: true },
  )
}

export function retornaRetornaTemPromoterMesaCartao(texto: string, { Parametros }: Call): void {
  const isServed = Parametros.Mesa === Number(stored('MesaOriginal'))
  if (!isServed || !(Number(texto) > 0)) return
  sale.IDPromoterMesaCartaoAtual = Number(texto)
  atualizaInfoVenda()
}
