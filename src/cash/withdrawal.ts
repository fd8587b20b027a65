// Money taken out of the drawer. A "sangria" takes takings away, a "retirada" takes money out for something; they only
// differ in who may do it and in their words.

import { guard } from '../core/calls'
import { dateText } from '../core/dates'
import { jsonOperadores } from '../core/downloaded/records'
import { rights } from '../core/downloaded/rights'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { fomataValorNumerico, formataValor } from '../core/money'
import type { Sangria } from '../core/records/kinds'
import { keep, lists } from '../core/records/store'
import { capitalize, createUUID } from '../core/text'
import { valorEmDinheiro } from '../core/typed'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'
import { chamaTecladoNumericoModal } from '../ui/dialogs/keypad'
import { keypadFor } from '../ui/dialogs/keypad-for'
import { chamaListaModal } from '../ui/dialogs/list-dialog'
import { listKind } from '../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../ui/dialogs/message'
import { perguntaTexto } from '../ui/dialogs/prompt'
import { Toast } from '../ui/toast'
import { carregaPagamentosSangria, type FormaSangria } from './available-cash'
import { releCaixaAberto, verificaCaixaAberto } from './open-check'
import { caixaAberto, doCaixa, mudaTroco } from './session'

let TipoSangriaRetirada: 0 | 1 = 0
const tipo = (): string => (TipoSangriaRetirada ? 'Retirada' : 'Sangria')

let jsonPagamentosSangria: FormaSangria[] = []
let itPagamentosSangriaSelecionado = 0
const forma = (): FormaSangria => jsonPagamentosSangria[itPagamentosSangriaSelecionado]!
const descreve = (valor: number): string => `${capitalize(forma().Nome)}, R$ ${formataValor(valor)}`

export function chamaFuncaoSangriaRetirada(): void {
  const assunto = { about: 'Sangria: guarda dinheiro das vendas\nRetirada: paga uma despesa' }
  const opcoes = 'Sangria,Retirada,Cancelar'
  chamaMsgDaz('respostaPerguntaTipoSangria', 'Deseja fazer uma?', opcoes, 'Tipo Sangria', assunto)
}

export function respostaPerguntaTipoSangria(resposta: string): void {
  if (resposta === 'Sangria') chamaSangriaFinal()
  else if (resposta === 'Retirada') chamaRetiradaFinal()
}

export function chamaSangriaFinal(it: number = indiceUsuarioLogado): void {
  if (authorised(rights.sangria, 'chamaSangriaFinal', it)) guard(() => chamaListaSangria(0))
}

export function chamaRetiradaFinal(it: number = indiceUsuarioLogado): void {
  if (authorised(rights.retirada, 'chamaRetiradaFinal', it)) guard(() => chamaListaSangria(1))
}

async function chamaListaSangria(kind: 0 | 1): Promise<void> {
  TipoSangriaRetirada = kind
  // What other terminals sold and took out counts too, and so do the parts that were paid of open accounts.
  if (await releCaixaAberto()) chamaListaSangriaFinal()
}

listKind('SelecionaPagamentoSangria', { rows: () => jsonPagamentosSangria })

export function chamaListaSangriaFinal(): void {
  jsonPagamentosSangria = carregaPagamentosSangria()
  if (!jsonPagamentosSangria.length) Toast('Nenhuma forma de pagamento permite sangria!')
  else if (jsonPagamentosSangria.length === 1) SelecionaPagamentoSangria(0)
  else chamaListaModal('SelecionaPagamentoSangria', 'Formas de Pagamento')
}

keypadFor({
  answer: 'defineValorSanria',
  title: () => `${tipo()} ${capitalize(forma().Nome)}`,
  amount: true,
})

export function SelecionaPagamentoSangria(linha: number): void {
  itPagamentosSangriaSelecionado = linha
  chamaTecladoNumericoModal('defineValorSanria', 'Valor')
}

export function defineValorSanria(texto: string): void {
  const valor = valorEmDinheiro(texto)
  if (valor > forma().Disponivel) perguntaSeguirSangria(valor)
  else if (valor > 0) guard(() => chamaAdicionaSangria(valor))
  else {
    SelecionaPagamentoSangria(itPagamentosSangriaSelecionado)
    Toast(texto.trim() ? 'Valor inválido' : 'Valor em Branco')
  }
}

/** What of the amount came in for sales, and what is taken from the change, while the cashier is asked. */
let valorSangriaDinheiro = 0
let valorSangriaTroco = 0

/** There is less cash than asked for: the rest may come out of the change. */
function perguntaSeguirSangria(valor: number): void {
  const { Disponivel } = forma()
  const { Troco } = caixaAberto()
  valorSangriaDinheiro = Disponivel
  valorSangriaTroco = fomataValorNumerico(valor - Disponivel)
  // A cashier who counts blind isn't told what there should be.
  const blind = jsonConfiguracoes.FechamentoCaixaEscuro
  if (valorSangriaTroco > Troco)
    chamaMsgDaz(
      blind
        ? 'Valor em dinheiro indisponível no caixa!'
        : `Disponivel no maximo (Saldo Dinheiro + Troco) : ${formataValor(Disponivel + Troco)}`,
    )
  else
    chamaMsgDaz(
      'respostaFazerSangriaTroco',
      `Esta sangria irá utilizar ${blind ? 'valores' : `(${formataValor(valorSangriaTroco)})`} do suprimento de caixa, deseja continuar?`,
      'Sim,Não',
      'Sangria',
      { warns: descreve(valor) },
    )
}

export function respostaFazerSangriaTroco(resposta: string): void {
  if (resposta === 'Não') SelecionaPagamentoSangria(itPagamentosSangriaSelecionado)
  else guard(() => chamaAdicionaSangria(valorSangriaDinheiro, valorSangriaTroco))
}

/** Asks for the reason and records the withdrawal. */
async function chamaAdicionaSangria(valor: number, valorTroco = 0): Promise<void> {
  const motivo = await perguntaTexto(`Motivo da ${tipo()}!`, {
    assunto: { takes: descreve(valor + valorTroco) },
  })
  if (motivo === null) chamaMsgDaz('Operação de sangria/retirada abortada')
  else if (!motivo.trim()) {
    Toast('Motivo invalido')
    await chamaAdicionaSangria(valor, valorTroco)
  } else if (motivo.trim().toUpperCase() === 'CANCELAR') Toast(`${tipo()} cancelada!`)
  else {
    aRegistrar = {
      GUIDAbertura: caixaAberto().GUID,
      ...{ Valor: valor, ValorTroco: valorTroco, Motivo: motivo, Retirada: TipoSangriaRetirada },
    }
    // While somebody types, another terminal may count this drawer and close its cash.
    await verificaCaixaAberto()
    await adicionaSangria()
  }
}

/** What is about to leave the drawer of a session, and why. */
let aRegistrar: Pick<Sangria, 'GUIDAbertura' | 'Valor' | 'ValorTroco' | 'Motivo' | 'Retirada'>

export async function adicionaSangria(): Promise<void> {
  const { GUIDAbertura, Valor, ValorTroco, Motivo, Retirada } = aRegistrar
  const { IDCaixa, ...sessao } = doCaixa()
  if (sessao.GUIDAbertura !== GUIDAbertura) {
    Toast(`Outro caixa foi aberto. Faça a ${tipo().toLowerCase()} de novo!`)
    return
  }
  const sangria = {
    ID: lists.jsonSangria.reduce((highest, { ID }) => Math.max(highest, ID), 0) + 1,
    GUID: createUUID(),
    IDCaixa,
    Data: dateText(new Date()),
    IDFormaPagamento: forma().ID,
    Valor,
    ...sessao,
    Upload: 0 as const,
    Operador: jsonOperadores[indiceUsuarioLogado]!.ID,
    Impresso: 0 as const,
    Motivo,
    Troco: ValorTroco > 0,
    ValorTroco,
    Retirada,
  }
  await keep({ jsonSangria: [sangria] })
  mudaTroco(-ValorTroco)
  Toast(`${Retirada ? 'Retirada' : 'Sangria'} efetuada com sucesso!\nR$ ${formataValor(Valor + ValorTroco)}`)
}
