// A new range of cards.
import { jsonOperadores } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { ChamaServicoAjax } from '../../core/server/link'
import { ehNumerico } from '../../core/text'
import { valorParaEnvio } from '../../core/typed'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import { mudouGerados } from './replies'
import { chamaGerarCartoes, isAmount, type RangeField, rangeField, rangeFields } from './screen'

const typed = (name: RangeField): string => rangeField(name).value.trim()
const ehInteiro = (texto: string): boolean => ehNumerico(texto) && Number.isInteger(Number(texto))

/** What is wrong with the first and the last number of a range, and which of them is to be typed again. */
export function faltaNaSequencia(
  inicio: string,
  fim: string,
): [message: string, field: RangeField] | undefined {
  if (!inicio) return ['Cartão inicial em branco', 'Inicio']
  if (!fim) return ['Cartão Final em branco', 'Fim']
  if (!ehInteiro(inicio)) return ['Cartão inicial inválido', 'Inicio']
  if (!ehInteiro(fim)) return ['Cartão Final inválido', 'Fim']
  return Number(fim) < Number(inicio) || Number(inicio) <= 0 ? ['Sequancia inválida', 'Inicio'] : undefined
}

export function chamaInserirGerados(): void {
  const fault = faltaNaSequencia(typed('Inicio'), typed('Fim'))
  if (!fault) {
    chamaInserirGeradosFinal()
    return
  }
  Toast(fault[0])
  rangeField(fault[1]).focus()
}

/** Who allowed the range. */
let indiceUsuarioGerarCartao = -1

export function chamaInserirGeradosFinal(it = indiceUsuarioLogado): void {
  if (!authorised(rights.generateCards, 'chamaInserirGeradosFinal', it)) return
  indiceUsuarioGerarCartao = it
  chamaMsgDaz('respondeInserirGerados', 'Inserir Sequência?', 'Sim,Não', 'Gerar Cartões', {
    about: `${typed('Inicio')} a ${typed('Fim')}`,
  })
}

export async function respondeInserirGerados(resposta: string): Promise<void> {
  if (resposta === 'Não') return
  const ending = await ChamaServicoAjax('inserirGerados', 'retornaInserirGerados', {
    IDParceiro: jsonConfiguracoes.IDParceiro,
    IDOperador: jsonOperadores[indiceUsuarioGerarCartao]?.ID,
    ...Object.fromEntries(
      rangeFields.map((name) => [name, isAmount(name) ? valorParaEnvio(typed(name)) : typed(name)]),
    ),
  })
  // It may have been made, and a second one is refused: the list tells.
  if (ending !== 'answered' && ending !== 'refused') chamaGerarCartoes()
}

export function retornaInserirGerados(texto: string): void {
  if (mudouGerados(texto, 'Erro ao inserir sequencia!')) chamaGerarCartoes()
}
