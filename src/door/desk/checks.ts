// From "Finalizar" to the question for the card: what the desk holds must be a guest, and some guests take a right.
import { validarCPF } from '../../core/documents'
import { rights } from '../../core/downloaded/rights'
import { ehNumerico } from '../../core/text'
import { ehNegativo, valorEmDinheiro } from '../../core/typed'
import { acessoOK, indiceUsuarioLogado, logar } from '../../terminal/operators'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import { desk, ehConsumacaoDaCasa, type Field, focusOn, typed, write } from './fields'
import { separaAreaPortaria } from './lookup'
import { verificaPromoGerarCartaoPortaria } from './registration'

const consumacao = (): string => typed('Consumacao')

/** The first thing that is wrong, and the field where typing goes on. */
function faultOf(): [message: string, field: Field] | undefined {
  const birth = (['Dia', 'Mes', 'Ano'] as const).filter(typed)
  if (typed('CPF') && !validarCPF(typed('CPF'))) return ['CPF inválido', 'CPF']
  if (!ehNumerico(typed('DDD'))) return ['DDD inválido!', 'Telefone']
  if (ehNegativo(consumacao())) return ['Consumação mínima deve ser maior que zero!', 'Consumacao']
  if (!consumacao() || Number.isNaN(valorEmDinheiro(consumacao())))
    return ['Consumação mínima inválida!', 'Consumacao']
  if (!typed('Telefone')) return ['Telefone em branco!', 'Telefone']
  if (!ehNumerico(typed('Telefone'))) return ['Telefone inválido!', 'Telefone']
  // The number of a card, read there, is no name.
  if (!/\p{L}/u.test(typed('Nome'))) return ['Nome em branco!', 'Nome']
  if (birth.length && birth.length < 3) return ['Data de nascimento inválida!', 'Dia']
  return undefined
}

/** The card that the reader took before it was asked for. */
let cartaoLido = ''

export function chamaTecladoCartaoPortariaFinal(lido = ''): void {
  cartaoLido = lido
  separaAreaPortaria()
  if (!typed('DDD')) write({ DDD: desk.jsonClienteSelecionado?.DDD })
  const fault = faultOf()
  if (fault) {
    Toast(fault[0])
    focusOn(fault[1])
  } else if (ehConsumacaoDaCasa()) verificaseTemDocNoCadastro()
  else verificaAcessoMudarConsumacaoCadastroPortaria()
}

const acessoNegado = (what: string): string =>
  `Acesso negado para ${what}. Digite usuário e senha com acesso!`

export function verificaAcessoMudarConsumacaoCadastroPortaria(it = indiceUsuarioLogado): void {
  if (acessoOK(rights.consumptionAtRegistration, false, it)) verificaseTemDocNoCadastro()
  else
    chamaMsgDaz(
      'chamaVerificaAcessoMudarConsumacaoCadastroPortaria',
      acessoNegado('modificar consumação'),
      'OK',
      'Consumação',
    )
}

export function chamaVerificaAcessoMudarConsumacaoCadastroPortaria(): void {
  logar('verificaAcessoMudarConsumacaoCadastroPortaria', 0, 'Código', rights.consumptionAtRegistration)
}

function verificaseTemDocNoCadastro(): void {
  if (typed('CPF') || typed('RG')) chamaTecladoDefineCartaoPortaria()
  else chamaTecladoDefineCartaoPortariaSemDOC()
}

export function chamaTecladoDefineCartaoPortariaSemDOC(it = indiceUsuarioLogado): void {
  if (acessoOK(rights.guestWithoutDocument, false, it)) chamaTecladoDefineCartaoPortaria()
  else
    chamaMsgDaz(
      'chamaChamaTecladoDefineCartaoPortariaSemDOC',
      acessoNegado('cadastrar cartão sem  documento'),
      'OK',
      'Consumação',
    )
}

export function chamaChamaTecladoDefineCartaoPortariaSemDOC(): void {
  logar('chamaTecladoDefineCartaoPortariaSemDOC', 0, 'Código', rights.guestWithoutDocument)
}

keypadFor({
  answer: 'verificaPromoGerarCartaoPortaria',
  icon: 'cartoes_branco.png',
  // One Enter too early, the card's number stands there as the minimum.
  describe: () =>
    [typed('Nome'), ehConsumacaoDaCasa() ? '' : `Consumação R$ ${consumacao()}`].filter(Boolean).join(', '),
})

function chamaTecladoDefineCartaoPortaria(): void {
  if (cartaoLido) verificaPromoGerarCartaoPortaria(cartaoLido)
  else pedeCartaoPortaria()
}

export function pedeCartaoPortaria(): void {
  chamaTecladoNumericoModal('verificaPromoGerarCartaoPortaria', 'Cartão')
}
