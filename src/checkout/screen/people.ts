// How many share the bill.
import { rights } from '../../core/downloaded/rights'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { ehCartao } from '../../core/state'
import { state as tables } from '../../tables/state'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { Toast } from '../../ui/toast'

keypadFor({ answer: 'definePessoasPagamento', title: 'Pessoas', icon: 'pessoas.png' })

export function ChamaMudarPessoasPagamento(it = indiceUsuarioLogado): void {
  if (ehCartao() && jsonConfiguracoes.Portaria) Toast('Não permitido com cadastro de portaria!')
  else if (authorised(rights.changePeople, 'ChamaMudarPessoasPagamento', it))
    chamaTecladoNumericoModal('definePessoasPagamento', 'Pessoas')
}

export function definePessoasPagamento(texto: string): void {
  const people = Number(texto)
  if (Number.isInteger(people) && people > 0) definePessoasPagamentoFinal(people)
  else Toast('Número de pessoas inválido')
}

export function definePessoasPagamentoFinal(Valor: number): void {
  tables.pessoasMesa = Valor
}
