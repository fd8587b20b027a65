// Pausing a product that has run out, and selling it again: for the whole venue, by whoever may do it.

import { jsonProdutos, type Produto } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { ehNumerico } from '../../core/text'
import { atualizaProdutos } from '../../sales/panels/products'
import { carregaCombosNiveisProdutosCardapio } from '../../terminal/download'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { Toast } from '../../ui/toast'
import { atualizaGradeBuscaProdutos, produtoPesquisadoSelecionado } from './search'

let asked: Produto | undefined

export function perguntaFuncaoPausarProduto(): void {
  asked = produtoPesquisadoSelecionado()
  if (!asked) {
    Toast('Selecione o produto desejado')
    return
  }
  const question = asked.Pausado ? 'Despausar venda do produto?' : 'Pausar venda do produto?'
  const assunto = asked.Pausado ? { about: asked.Nome } : { takes: asked.Nome }
  chamaMsgDaz('respondePerguntaFuncaoPesquisaProduto', question, 'Sim,Não', 'KivPDV', assunto)
}

export function respondePerguntaFuncaoPesquisaProduto(opcao: string): void {
  if (opcao === 'Sim') chamaPausaProdutoPesquisado()
}

export function chamaPausaProdutoPesquisado(it: number = indiceUsuarioLogado): void {
  if (!asked || !authorised(rights.pauseProduct, 'chamaPausaProdutoPesquisado', it)) return
  const { ID, Pausado } = asked
  ChamaServicoAjax(
    'pausarProduto',
    'retornapausaProdutoPesquisado',
    {
      IDProduto: ID,
      Pausado: Pausado ? 0 : 1,
    },
    { takesLate: true },
  )
}

export function retornapausaProdutoPesquisado(texto: string, { Parametros }: Call): void {
  if (!ehNumerico(texto)) {
    Toast(texto.trim() || 'Erro ao pausar produto')
    return
  }
  const paused = Number(Parametros.Pausado) === 1
  const product = jsonProdutos.find(({ ID }) => ID === Number(Parametros.IDProduto))
  if (product) product.Pausado = paused
  Toast(`Produto ${paused ? 'pausado' : 'despausado'} com sucesso!\n${product?.Nome ?? ''}`)
  atualizaGradeBuscaProdutos()
  atualizaProdutos()
  // Combos offer the product with a flag of their own.
  carregaCombosNiveisProdutosCardapio()
}
