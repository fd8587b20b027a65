// The cash drawer.
import { rights } from '../core/downloaded/rights'
import { jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import { ChamaServicoAjax } from '../core/server/link'
import { abreGaveta } from '../printing/cash-desk'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'

/** Whoever presses twice opens it once. */
const tempoGaveta = 5000
let podeAbrirGaveta = true

export function chamaAbrirGAveta(it: number = indiceUsuarioLogado): void {
  if (!podeAbrirGaveta || !authorised(rights.openDrawer, 'chamaAbrirGAveta', it)) return
  podeAbrirGaveta = false
  setTimeout(() => {
    podeAbrirGaveta = true
  }, tempoGaveta)
  abreGaveta()
  if (jsonConfiguracoesTerminal.ECF) AbreGavetaECF()
}

/** The fiscal printer at the server has a drawer of its own. Whether it opens, everybody sees. */
function AbreGavetaECF(): void {
  ChamaServicoAjax('AbreGavetaECF', 'retornaAbreGavetaECF', {}, { screen: 'unwatched' })
}

export function retornaAbreGavetaECF(_texto: string): void {}
