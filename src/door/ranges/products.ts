// The products that every card of a range begins with.

import adicionar from 'lucide-static/icons/plus.svg'
import cesta from 'lucide-static/icons/shopping-basket.svg'
import { chamaTelaBuscaProdutos } from '../../catalogue/search/search'
import { guard } from '../../core/calls'
import { jsonProdutos } from '../../core/downloaded/records'
import { rights } from '../../core/downloaded/rights'
import { fomataValorNumerico, sumOf } from '../../core/money'
import { ChamaServicoAjax } from '../../core/server/link'
import { readAll } from '../../core/shape'
import { quantidadeDigitada } from '../../core/typed'
import { authorised, indiceUsuarioLogado } from '../../terminal/operators'
import { montaHeader1LinhaPadrao } from '../../ui/builders'
import { chamaTecladoNumericoModal } from '../../ui/dialogs/keypad'
import { keypadFor } from '../../ui/dialogs/keypad-for'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { control, form, hideForm, isShown, showForm } from '../../ui/form'
import { atualizaGrade, carregaGradeJson, grid, gridLayout } from '../../ui/grid/grid'
import { action, draw, html } from '../../ui/html'
import { Toast } from '../../ui/toast'
import { ProdutoGerado } from '../cards/generated'
import { keyedButton } from '../keyed-button'
import { mudouGerados } from './replies'
import { GrdGerarCartoes, sequenciaEscolhida } from './screen'

const GrdProdutosGerarCartoes = grid<ProdutoGerado>({
  id: 'GrdProdutosGerarCartoes',
  label: 'Produtos da sequência',
  empty: 'Estes cartões começam sem produtos',
  columns: [
    { title: 'Nome', field: 'Nome', sorts: false },
    { title: 'Qtde', field: 'Qtde', width: 100, sorts: false },
  ],
  onOpen: perguntaProdutoGeradosCartao,
})

const frmProdutosGerarCartoes = form({
  id: 'frmProdutosGerarCartoes',
  modal: 'wide',
  label: 'Produtos',
  layout: () => html`
    <header id="hbProdutosGerarCartoes"></header>
    <div class="content fill">
      ${gridLayout(GrdProdutosGerarCartoes)}
      <p class="hint">Enter ou dois toques mudam a quantidade do produto, ou o excluem.</p>
    </div>
    <footer id="ftbProdutosGerarCartoes" class="buttons"></footer>`,
  keys: () => [{ key: 'F7', run: () => chamaTelaBuscaProdutosCartaoGerado() }],
})

export function chamaWSProdutosGerados(): void {
  const IDGerado = sequenciaEscolhida().ID
  ChamaServicoAjax('RetornaGeradosProdutos', 'retornachamaWSProdutosGerados', { IDGerado })
}

export function retornachamaWSProdutosGerados(texto: string): void {
  const jsonGeradosProdutos = readAll(ProdutoGerado, texto)
  const range = sequenciaEscolhida()
  draw(
    control('hbProdutosGerarCartoes'),
    montaHeader1LinhaPadrao(
      cesta,
      `Produtos: ${range.Inicio} a ${range.Fim}`,
      'ClickfecharProdutosGerarCartoes',
    ),
  )
  draw(
    control('ftbProdutosGerarCartoes'),
    keyedButton(
      'Adicionar Produto',
      'F7',
      action('chamaTelaBuscaProdutosCartaoGerado'),
      adicionar,
      'primary',
    ),
  )
  if (!isShown(frmProdutosGerarCartoes)) showForm(frmProdutosGerarCartoes)
  carregaGradeJson(GrdProdutosGerarCartoes, jsonGeradosProdutos)
  range.TemProd = fomataValorNumerico(
    sumOf(jsonGeradosProdutos, ({ Qtde }) => Qtde),
    quantityDecimals,
  )
  atualizaGrade(GrdGerarCartoes, GrdGerarCartoes.records)
}

export function ClickfecharProdutosGerarCartoes(): void {
  hideForm(frmProdutosGerarCartoes)
}

export function chamaTelaBuscaProdutosCartaoGerado(it = indiceUsuarioLogado): void {
  if (authorised(rights.changeCardProducts, 'chamaTelaBuscaProdutosCartaoGerado', it))
    chamaTelaBuscaProdutos('', { pick: (produto) => InserirGeradosProdutos(jsonProdutos[produto]!.ID, 1) })
}

const quantityDecimals = 4

/** Adds to the quantity of a product, or takes from it. */
async function InserirGeradosProdutos(IDProduto: number, Qtde: number): Promise<void> {
  const Parametros = { IDGerado: sequenciaEscolhida().ID, IDProduto, Qtde }
  const ending = await ChamaServicoAjax('inserirGeradosProdutos', 'retornaInserirGeradosProdutos', Parametros)
  if (ending === 'answered' || ending === 'refused') return
  // It may have been added: the next change starts from what the server holds, or not at all.
  hideForm(frmProdutosGerarCartoes)
  chamaWSProdutosGerados()
}

export function retornaInserirGeradosProdutos(texto: string): void {
  if (mudouGerados(texto, 'Erro ao inserir produto!')) chamaWSProdutosGerados()
}

/** The product that the questions are about. */
let produto: ProdutoGerado

function perguntaProdutoGeradosCartao(opened: ProdutoGerado): void {
  produto = opened
  const options = 'Excluir,Alterar Qtde,Voltar'
  chamaMsgDaz(
    'respondeperguntaProdutoGeradosCartao',
    `Produto (${produto.Nome})?`,
    options,
    'Gerar Cartões',
    'takes',
  )
}

export function respondeperguntaProdutoGeradosCartao(resposta: string): void {
  if (resposta === 'Excluir') chamaExcluirGeradosProdutos()
  else if (resposta === 'Alterar Qtde') chamatecladoAlteraQtdeProdutoCartaoGerado()
}

export function chamaExcluirGeradosProdutos(it = indiceUsuarioLogado): void {
  if (!authorised(rights.deleteCardProducts, 'chamaExcluirGeradosProdutos', it)) return
  const Parametros = { IDGerado: sequenciaEscolhida().ID, IDProduto: produto.IDProduto }
  ChamaServicoAjax('excluirGeradosProdutos', 'retornaExcluirGeradosProdutos', Parametros)
}

export function retornaExcluirGeradosProdutos(texto: string): void {
  if (mudouGerados(texto, 'Erro ao excluir produto!')) chamaWSProdutosGerados()
}

keypadFor({
  answer: 'alteraQtdeProdutoGerado',
  title: 'Quantidade',
  amount: true,
  describe: () => produto.Nome,
})

export function chamatecladoAlteraQtdeProdutoCartaoGerado(it = indiceUsuarioLogado): void {
  if (authorised(rights.changeCardProducts, 'chamatecladoAlteraQtdeProdutoCartaoGerado', it))
    chamaTecladoNumericoModal('alteraQtdeProdutoGerado', 'Qtde')
}

export function alteraQtdeProdutoGerado(texto: string): void {
  const Qtde = quantidadeDigitada(texto)
  if (Qtde > 0)
    guard(() =>
      InserirGeradosProdutos(produto.IDProduto, fomataValorNumerico(Qtde - produto.Qtde, quantityDecimals)),
    )
  else Toast('Quantidade inválida')
}
