// More change for the drawer, in the middle of a session.

import { jsonOperadores } from '../core/downloaded/records'
import { rights } from '../core/downloaded/rights'
import { jsonConfiguracoes, jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import { type Call, ChamaServicoAjax } from '../core/link'
import { fomataValorNumerico } from '../core/money'
import { somethingWaits } from '../core/records/store'
import { ImpressoraLocal } from '../device/own-printer'
import { ChamaPrintSuprimentoImpressoraCaixa } from '../printing/cash-desk'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'
import { chamaTecladoNumericoModal } from '../ui/keypad'
import { keypadFor } from '../ui/keypad-for'
import { Toast } from '../ui/toast'
import { valorEmDinheiro } from './amount'
import { verificaCaixaAberto, verificaVendasOffLine } from './open-check'
import { imprimeRecibo, leResposta } from './receipt'
import { caixaAberto, JsonCaixaAberto } from './session'

/** Who authorised it. */
let itUsuarioTrocoExtra = -1
let ValorTrocoAdicionado = 0
/** The change in the drawer once the server has taken the amount in. */
let novoValorTroco = 0

export function chamaTecladoTrocoExtra(): void {
  // The server counts on from what it knows: first it gets to know what was taken out.
  if (somethingWaits('jsonSangria') && verificaVendasOffLine()) return
  verificaCaixaAberto('chamaTecladoTrocoExtraFinal')
}

keypadFor({ answer: 'defineValorTrocoExtra', title: 'Troco Extra', icon: 'calculadora.png' })

export function chamaTecladoTrocoExtraFinal(it: number = indiceUsuarioLogado): void {
  if (!authorised(rights.extraChange, 'chamaTecladoTrocoExtraFinal', it)) return
  itUsuarioTrocoExtra = it
  chamaTecladoNumericoModal('defineValorTrocoExtra', 'Valor')
}

export function defineValorTrocoExtra(texto: string): void {
  const valor = valorEmDinheiro(texto)
  if (valor > 0) AdicionaTrocoExtra(valor)
  else {
    chamaTecladoTrocoExtraFinal()
    Toast(texto.trim() ? 'Valor inválido' : 'Valor em Branco')
  }
}

function AdicionaTrocoExtra(valor: number): void {
  ValorTrocoAdicionado = valor
  verificaCaixaAberto('AdicionaTrocoExtraCaixaAberto')
}

/** Adds to what the session holds now: another terminal of the register may have changed it meanwhile. */
export function AdicionaTrocoExtraCaixaAberto(): void {
  novoValorTroco = fomataValorNumerico(caixaAberto().Troco + ValorTrocoAdicionado)
  ChamaServicoAjax(
    'AtualizaTrocoExtra2',
    'retornaAdicionaTrocoExtra',
    {
      JsonAbertura: JSON.stringify(JsonCaixaAberto),
      IDParceiro: jsonConfiguracoes.IDParceiro,
      valorTroco: novoValorTroco,
      IDOperador: jsonOperadores[itUsuarioTrocoExtra]!.ID,
      IDCaixa: jsonConfiguracoesTerminal.IDPDV,
      ValorTrocoAdicionado,
      ImpressoraLocal: ImpressoraLocal(),
    },
    {
      takesLate: true,
      onSilence: () => {
        setTimeout(() => verificaCaixaAberto('confereTrocoExtra'))
        return false
      },
    },
  )
}

export function retornaAdicionaTrocoExtra(texto: string, _chamada: Call): void {
  const {
    feito,
    partes: [resposta, recibo],
  } = leResposta(texto)
  if (feito) {
    AdicionaTrocoExtraFinal()
    imprimeRecibo(recibo, ChamaPrintSuprimentoImpressoraCaixa)
  } else Toast(resposta?.trim() ? resposta : 'Erro ao subir abertura de Caixa!')
}

function AdicionaTrocoExtraFinal(): void {
  caixaAberto().Troco = novoValorTroco
  Toast('Troco adicionado com sucesso')
}

/** The server may have counted the change although its answer got lost. */
export function confereTrocoExtra(): void {
  if (caixaAberto().Troco === novoValorTroco) AdicionaTrocoExtraFinal()
}
