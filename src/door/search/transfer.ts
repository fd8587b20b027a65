// A guest who has lost the card gets another one, with all that was on it.

import { rights } from '../../core/downloaded/rights'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { absent, askSurely, doubtKind, subjects } from '../../core/server/doubt'
import type { Call } from '../../core/server/link'
import { readAll } from '../../core/shape'
import { configTerminal } from '../../core/state'
import { ConverteBoolean, capitalize, ehNumerico } from '../../core/text'
import { servicoDaCasa } from '../../sales/service'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { isShown } from '../../ui/form'
import { numeroDeCartaoOK } from '../card-number'
import { CartaoPortaria } from '../state'
import { describeChosen, valorDigitadoPortaria } from './changes'
import { frmPortariaProcura, recarregaTelaPortaria } from './screen'
import { type ClienteProcurado, search } from './state'

keypadFor({
  answer: 'defineCartaoPortariaTransferir',
  title: 'Cartão',
  icon: 'cartoes_branco.png',
  describe: () => describeChosen(),
})

export function chamaMudarCartaoPortaria(it = indiceUsuarioLogado): void {
  if (authorised(rights.changeGuestCard, 'chamaMudarCartaoPortaria', it))
    chamaTecladoNumericoModal('defineCartaoPortariaTransferir', 'Cartão Novo')
}

/** The card that the guest gets. */
let destino = ''

export function defineCartaoPortariaTransferir(texto: string): void {
  const { Cartao, NomeCliente } = search.escolhido!
  const number = valorDigitadoPortaria(texto, 0.01)
  destino = String(Math.trunc(number ?? 0))
  if (number === undefined) chamaMudarCartaoPortaria()
  else if (!numeroDeCartaoOK(String(Cartao), 'Cartão origem') || !numeroDeCartaoOK(destino, 'Cartão destino'))
    return
  else if (jsonConfiguracoes.GerarCartoes)
    chamaMsgDaz(
      'respondeCartaoPerdido',
      `O cartão ${Cartao} foi perdido?\nPerdido, ele fica bloqueado. Senão, serve ao próximo cliente.`,
      'Sim,Não,Cancelar',
      'Cartão Novo',
      { warns: `${capitalize(NomeCliente)} → Cartão ${destino}` },
    )
  else respondeCartaoPerdido('Sim')
}

/** A number that was typed wrong lies on the desk, and is handed to the next guest. */
export function respondeCartaoPerdido(resposta: string): void {
  if (resposta !== 'Cancelar') TransferirPortariaWS(search.escolhido!, resposta !== 'Não')
}

/** The request carries no identity: it was done when the new card has the guest. */
const transfer = doubtKind<{ NomeCliente: string }>('troca de cartão', {
  async findOut({ Parametros, Dados }, ask) {
    const Cartao = Number(Parametros.CartaoDestino)
    const texto = await ask('RetornaSituacaoPortariaCartao', { Cartao })
    if (texto === undefined) return undefined
    const isTheGuest = (row: CartaoPortaria) => row.Cartao === Cartao && row.NomeCliente === Dados.NomeCliente
    return readAll(CartaoPortaria, texto).some(isTheGuest) ? '1' : absent
  },
  fleeting: true,
  // The search goes on showing the lost card until it is read anew.
  inHand: () => isShown(frmPortariaProcura),
  catchUp: () => recarregaTelaPortaria(),
})

function TransferirPortariaWS({ Cartao, NomeCliente }: ClienteProcurado, perdido: boolean): void {
  askSurely(
    transfer,
    {
      about: [Cartao, destino].map(subjects.account),
      Nome: `Troca do cartão ${Cartao} pelo ${destino}`,
      Dados: { NomeCliente },
    },
    'transferirCartaoPortaria',
    'retornaTransferirPortariaWS',
    {
      cartaoOrigem: String(Cartao),
      CartaoDestino: destino,
      GerarCartoes: ConverteBoolean(jsonConfiguracoes.GerarCartoes),
      IDTerminal: configTerminal(),
      ValorServico: servicoDaCasa(),
      Perdido: ConverteBoolean(perdido),
    },
  )
}

export function retornaTransferirPortariaWS(
  texto: string,
  { Parametros: { cartaoOrigem, CartaoDestino } }: Call,
): void {
  if (ehNumerico(texto))
    chamaMsgDaz(
      'recarregaTelaPortaria',
      `Cartão transferido com sucesso!\n${cartaoOrigem} → ${CartaoDestino}`,
    )
  else chamaMsgDaz(texto.trim() || 'Erro ao gravar os dados')
}
