// The ways to the notes dialog.

import { editaComboDoCarrinho } from '../../catalogue/combo/completion'
import { niveisDoCombo } from '../../catalogue/items'
import { emPagamento } from '../../checkout/open'
import type { ItemCarrinho } from '../../core/records/items'
import { chamaMsgDaz } from '../../ui/message'
import { verificaClick } from '../../ui/touch'
import { JCarrinho } from '../cart'
import { vendeSoPorCodigo } from '../panels/keypad-layout'
import { state } from '../state'
import { chamaTelafrmOBSQtdeFinal } from './screen'
import { type AlvoOBS, assuntoDe } from './subject'

/** The line that "O que deseja editar?" asks about. */
let itemOBS: ItemCarrinho | undefined

/** Opens the dialog. Of a line with a combo, the combo may be changed instead. */
export function chamaTelafrmOBSQtde(alvo: AlvoOBS): void {
  if (emPagamento()) return
  if ('item' in alvo && niveisDoCombo(alvo.item)?.length) {
    itemOBS = alvo.item
    chamaMsgDaz('respostaEdicaoProdutoCombo', 'O que deseja editar?', 'Combo,OBS', 'Pagamento')
  } else chamaTelafrmOBSQtdeFinal(assuntoDe(alvo))
}

export function respostaEdicaoProdutoCombo(resposta: string): void {
  if (!itemOBS) return
  if (resposta === 'OBS') chamaTelafrmOBSQtdeFinal(assuntoDe({ item: itemOBS }))
  else editaComboDoCarrinho(itemOBS)
}

/** The edit mark of a line, which names it by its `ID`; with `fracao`, of a part, by its position. */
export function clickchamaTelafrmOBSQtde(it: number, fracao = false): void {
  const item = JCarrinho.find(({ ID }) => ID === it)
  const parte = state.JFracao[it]
  const alvo = fracao ? parte && { parte } : item && { item }
  if (alvo && verificaClick()) chamaTelafrmOBSQtde(alvo)
}

/** Asks for the note and the quantity of a product, by its position, before it is sold. */
export function chamaTelafrmOBSQtdeComanda(it: number): void {
  chamaTelafrmOBSQtde({ indexProdutoOBS: it, qtdePadraoListaOBS: vendeSoPorCodigo() ? state.qtdeTeclado : 1 })
}

/** Opens the dialog for what was entered last. */
export function obsUltimoItem(): void {
  const [parte, item] = [state.JFracao.at(-1), JCarrinho.at(-1)]
  if (parte) chamaTelafrmOBSQtde({ parte })
  else if (item) chamaTelafrmOBSQtde({ item })
}
