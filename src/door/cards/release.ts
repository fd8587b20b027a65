// A card on which nothing was consumed has nothing to pay: it is released, so that its guest may leave.
import { JsonCaixaAberto } from '../../cash/session'
import { abreFechaTelaPagamento } from '../../checkout/opening'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { ChamaServicoAjax } from '../../core/link'
import { store } from '../../core/storage'
import { ConverteBoolean, ehNumerico } from '../../core/text'
import { cancelaOperacaoAtual } from '../../sales/cancel'
import { JCarrinho } from '../../sales/cart'
import { jsonMesaMovimentacao, mapaAberto, retMesaAtual } from '../../tables/account'
import { aposAbrir, retornaStatusMesa } from '../../tables/opening/opening'
import { chamaMsgDaz, msgKiv } from '../../ui/message'
import { toastSuccess } from '../../ui/toast'
import { verificaClick } from '../../ui/touch'
import { validaCartaoOK } from './check'
import { validaConsumacaoCartao } from './consumption'

export function perguntaLiberarCartaoPortaria(): void {
  if (!verificaClick()) return
  if (mapaAberto()) {
    // Only an opening tells what the door demands of the card.
    store('MesaAtualProvisoria', retMesaAtual())
    retornaStatusMesa(0, false, '', aposAbrir.liberacao)
  } else perguntaLiberarCartaoAberto()
}

/** A guest who owes the minimum consumption pays it first. */
export function perguntaLiberarCartaoAberto(): void {
  if (!validaCartaoOK() || !validaConsumacaoCartao()) return
  if (JCarrinho.length || jsonMesaMovimentacao().length) abreFechaTelaPagamento()
  else chamaMsgDaz('respondePerguntaLiberarCartao', 'Liberar Saída portaria?', 'Sim,Não', 'Portaria')
}

export function respondePerguntaLiberarCartao(resposta: string): void {
  if (resposta !== 'Não') LiberarCartaoPortariaWS()
}

function LiberarCartaoPortariaWS(): void {
  ChamaServicoAjax('LiberarClientesPortaria', 'retornaLiberarCartaoPortariaWS', {
    Cartao: retMesaAtual(),
    GerarCartoes: ConverteBoolean(jsonConfiguracoes.GerarCartoes),
    JsonAbertura: JSON.stringify(JsonCaixaAberto),
  })
}

export function retornaLiberarCartaoPortariaWS(texto: string): void {
  if (ehNumerico(texto)) {
    cancelaOperacaoAtual()
    toastSuccess('Cartão(ões) Liberado(s)')
  } else msgKiv(texto)
}
