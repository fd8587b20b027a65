// The cash drawer.
import { ChamaServicoAjax } from '../core/link'
import { abreGaveta } from '../printing/cash-desk'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'
import { jsonConfiguracoesTerminal } from '../terminal/settings'
import { verificaClick } from '../ui/touch'

/** Whoever presses twice opens it once. */
const tempoGaveta = 5000
let podeAbrirGaveta = true

export function clickAbrirGAveta(): void {
  if (verificaClick()) chamaAbrirGAveta()
}

export function chamaAbrirGAveta(it: number = indiceUsuarioLogado): void {
  if (!podeAbrirGaveta || !authorised(43, 'chamaAbrirGAveta', it)) return
  podeAbrirGaveta = false
  setTimeout(() => {
    podeAbrirGaveta = true
  }, tempoGaveta)
  abreGaveta()
  if (jsonConfiguracoesTerminal.ECF) AbreGavetaECF()
}

/** The fiscal printer at the server has a drawer of its own. Whether it opens, everybody sees. */
function AbreGavetaECF(): void {
  ChamaServicoAjax('AbreGavetaECF', 'retornaAbreGavetaECF', {}, 0, undefined, 0)
}

export function retornaAbreGavetaECF(_texto: string): void {}
