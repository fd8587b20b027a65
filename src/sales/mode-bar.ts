// The bar of the cashier screen that tells how is being sold, and how many of the next product.

import { ehPDV, ehTerminalSaidaEntregador } from '../terminal/kinds'
import { tabelaImgFundo, tabelaQtdeX } from '../ui/builders'
import { drawChanges } from '../ui/changes'
import { control } from '../ui/form'
import { action } from '../ui/html'
import { modes, TemAcessoTelaVenda, telaVendaAtual } from './modes'
import { carregaLabelQuantidade } from './quantity'

/** The ways of selling that the bar offers. The counter belongs to cash registers. */
const offered = () =>
  modes.filter(
    ({ tela }) => TemAcessoTelaVenda(tela) && (tela !== 1 || ehPDV() || ehTerminalSaidaEntregador()),
  )

export function atualizaBotoesMenuTelaVendas(): void {
  const current = telaVendaAtual()
  drawChanges(control('hbVendasTipos'), [
    ...offered().map(({ tela, name, picture, key }) =>
      tabelaImgFundo(picture, `${name} (${key})`, action('mudarTelaVenda', tela), tela === current),
    ),
    tabelaQtdeX(carregaLabelQuantidade(), 'mudaQuantidade'),
  ])
}
