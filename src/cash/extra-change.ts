// More change for the drawer, in the middle of a session.

import { guard } from '../core/calls'
import { jsonOperadores } from '../core/downloaded/records'
import { rights } from '../core/downloaded/rights'
import { jsonConfiguracoes, jsonConfiguracoesTerminal } from '../core/downloaded/settings'
import { fomataValorNumerico, formataValor } from '../core/money'
import { somethingWaits } from '../core/records/store'
import { absent, askSurely, doubtKind, settled, subjects, undecidable } from '../core/server/doubt'
import type { Call } from '../core/server/link'
import { valorEmDinheiro } from '../core/typed'
import { ImpressoraLocal } from '../device/own-printer'
import { ChamaPrintSuprimentoImpressoraCaixa } from '../printing/cash-desk'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'
import { chamaTecladoNumericoModal } from '../ui/dialogs/keypad'
import { keypadFor } from '../ui/dialogs/keypad-for'
import { Toast } from '../ui/toast'
import { verificaCaixaAberto, verificaVendasOffLine } from './open-check'
import { imprimeRecibo, leResposta } from './receipt'
import {
  aberturaCaixa,
  acertaTroco,
  assuntoTroco,
  caixaAberto,
  JsonCaixaAberto,
  leCaixas,
  type MudancaDeTroco,
  trocoPosto,
} from './session'

/** Who authorised it. */
let itUsuarioTrocoExtra = -1
let ValorTrocoAdicionado = 0

export function chamaTecladoTrocoExtra(): void {
  // The server counts on from what it knows: first it gets to know what was taken out.
  if (somethingWaits('jsonSangria') && verificaVendasOffLine('jsonSangria')) return
  guard(async () => {
    await settled([assuntoTroco])
    await verificaCaixaAberto()
    chamaTecladoTrocoExtraFinal()
  })
}

keypadFor({ answer: 'defineValorTrocoExtra', title: 'Troco Extra', amount: true })

export function chamaTecladoTrocoExtraFinal(it: number = indiceUsuarioLogado): void {
  if (!authorised(rights.extraChange, 'chamaTecladoTrocoExtraFinal', it)) return
  itUsuarioTrocoExtra = it
  chamaTecladoNumericoModal('defineValorTrocoExtra', 'Valor')
}

export function defineValorTrocoExtra(texto: string): void {
  const valor = valorEmDinheiro(texto)
  if (valor > 0) guard(() => AdicionaTrocoExtra(valor))
  else {
    chamaTecladoTrocoExtraFinal()
    Toast(texto.trim() ? 'Valor inválido' : 'Valor em Branco')
  }
}

async function AdicionaTrocoExtra(valor: number): Promise<void> {
  ValorTrocoAdicionado = valor
  await verificaCaixaAberto()
  AdicionaTrocoExtraCaixaAberto()
}

// The request carries no identity: the session is read anew, and compared.
const trocoExtra = doubtKind<MudancaDeTroco>('trocoExtra', {
  accepted: (texto) => leResposta(texto).feito,
  async findOut({ Dados: { GUIDAbertura, antes, depois } }, ask) {
    const texto = await ask('RetornaAberturaCaixa', aberturaCaixa.parametros())
    if (texto === undefined) return undefined
    const caixa = leCaixas(texto).find(({ GUID }) => GUID === GUIDAbertura)
    const posto = caixa && trocoPosto(caixa)
    return posto === depois ? '1' : posto === antes ? absent : undecidable
  },
  counted({ Dados }, texto) {
    acertaTroco(Dados)
    imprimeRecibo(leResposta(texto).partes[1], ChamaPrintSuprimentoImpressoraCaixa)
  },
})

/** Adds to what the session holds now: another terminal of the register may have changed it meanwhile. */
export function AdicionaTrocoExtraCaixaAberto(): void {
  const caixa = caixaAberto()
  const valorTroco = fomataValorNumerico(caixa.Troco + ValorTrocoAdicionado)
  const antes = trocoPosto(caixa)
  askSurely(
    trocoExtra,
    {
      GUID: `${caixa.GUID} ${antes}`,
      about: [assuntoTroco],
      touches: [subjects.session],
      Nome: `Troco extra de R$ ${formataValor(ValorTrocoAdicionado)}`,
      Dados: { GUIDAbertura: caixa.GUID, antes, depois: fomataValorNumerico(antes + ValorTrocoAdicionado) },
    },
    'AtualizaTrocoExtra2',
    'retornaAdicionaTrocoExtra',
    {
      JsonAbertura: JSON.stringify(JsonCaixaAberto),
      IDParceiro: jsonConfiguracoes.IDParceiro,
      valorTroco,
      IDOperador: jsonOperadores[itUsuarioTrocoExtra]!.ID,
      IDCaixa: jsonConfiguracoesTerminal.IDPDV,
      ValorTrocoAdicionado,
      ImpressoraLocal: ImpressoraLocal(),
    },
  )
}

export function retornaAdicionaTrocoExtra(texto: string, { Parametros }: Call): void {
  const {
    feito,
    partes: [resposta],
  } = leResposta(texto)
  if (feito)
    Toast(`Troco adicionado com sucesso\nR$ ${formataValor(Number(Parametros.ValorTrocoAdicionado))}`)
  else Toast(resposta?.trim() ? resposta : 'Erro ao subir abertura de Caixa!')
}
