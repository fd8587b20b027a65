// What is asked before an order is sent: the customer's name at the counter, who serves, and where the holder of a card
// sits.
import ligado from 'lucide-static/icons/printer.svg'
import desligado from 'lucide-static/icons/printer-x.svg'
import { guard } from '../../core/calls'
import { jsonConfiguracoes, jsonConfiguracoesTerminal } from '../../core/downloaded/settings'
import { ehPDV, ehPDVVertical } from '../../core/downloaded/terminal-kind'
import { ehBalcao, ehCartao } from '../../core/state'
import { validaClienteComandaClube } from '../../door/accounts/pin'
import { releCartaoPortaria } from '../../door/cards/check'
import { passouDoLimite, validaLimiteCartao } from '../../door/cards/consumption'
import { encerraVendaRapida, TemVendaRapida } from '../../door/cards/quick-sale'
import { JCarrinho } from '../../sales/cart'
import { state as sale } from '../../sales/state'
import { indiceUsuarioLogado, logar } from '../../terminal/operators'
import { glyph } from '../../ui/builders'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { perguntaTexto } from '../../ui/dialogs/prompt'
import { Toast } from '../../ui/toast'
import { state } from '../state'

export function finalizaVendaMesa2(): void {
  if (sale.JFracao.length) Toast('Finalize ou cancele a fração em andamento')
  else if (!JCarrinho.length) Toast('Pedido sem produtos')
  else if (ehBalcao()) perguntaNomeCliente()
  else perguntaAtendente()
}

/** The customer's name was asked for this order: if it is refused, the counter sale has no name yet. */
export let perguntouNomeClienteBalcao = false

/** A counter sale waits under its customer's name. */
async function perguntaNomeCliente(): Promise<void> {
  perguntouNomeClienteBalcao = !sale.NomeBalcaoAtual
  const nome = sale.NomeBalcaoAtual || (await perguntaTexto('Digite o Nome do Cliente?'))
  if (nome === null) return
  if (!nome.trim()) return Toast('Nome inválido')
  sale.NomeBalcaoAtual = nome.trim()
  atendeQuemVende()
}

/** Whether a cash register asks who served. */
function temQuePerguntarAtendente(): boolean {
  const setting = Number(jsonConfiguracoesTerminal.PedirAtendente)
  return ehPDV() && (setting === 1 || (setting !== 2 && !ehPDVVertical()))
}

/** Whether the places that make the order are to get their tickets. It is said with who serves, and else not at all. */
let imprime = true

function perguntaAtendente(): void {
  imprime = true
  if (temQuePerguntarAtendente()) logar('defineAtendente', 1, 'Atendente')
  else atendeQuemVende()
}

keypadFor({
  answer: 'defineAtendente',
  star: () => ({
    face: glyph(imprime ? ligado : desligado),
    label: imprime ? 'Imprimir na produção: sim' : 'Imprimir na produção: não',
    run: mudaStatusPrintMesa,
  }),
})

function mudaStatusPrintMesa(): void {
  imprime = !imprime
}

/** Whoever sells serves too, and all of it is made. */
export function atendeQuemVende(): void {
  imprime = true
  defineAtendente(indiceUsuarioLogado)
}

export function defineAtendente(it: number): void {
  state.printProdutosMesa = imprime
  state.indiceAtendenteMesa = it
  state.naMesa = ''
  if (jsonConfiguracoes.EntregaNaMesa && ehCartao() && !TemVendaRapida())
    chamaTecladoNumericoModal('defineMesaDestino', 'Entregar na Mesa')
  else finalizaVendaMesa3()
}

keypadFor({ answer: 'defineMesaDestino', title: 'Na Mesa', icon: 'atendimento_branco.png' })

/** The table where the holder of a card sits. */
export function defineMesaDestino(texto: string): void {
  if (/^\d+$/.test(texto.trim())) {
    state.naMesa = texto.trim()
    finalizaVendaMesa3()
  } else Toast('Mesa invalida')
}

/** Cards of the door have a limit, and a club's member answers for the order. */
function finalizaVendaMesa3(): void {
  // The door may have raised the limit since the card was opened: the order needn't be typed again for that.
  if (passouDoLimite()) guard(() => releCartaoPortaria().then(validaCartaoPortaria))
  else validaCartaoPortaria()
}

function validaCartaoPortaria(): void {
  if (!validaLimiteCartao()) encerraVendaRapida()
  else validaClienteComandaClube()
}
