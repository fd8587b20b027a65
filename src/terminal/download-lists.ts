// What the terminal asks of the venue's server when it starts: each list by its service, and what becomes of its rows.

import { formatDateJson, readDate } from '../core/dates'
import { ehPinPadPOS } from '../core/downloaded/kinds'
import {
  type Desconto,
  type FormaDePagamento,
  type ImpressoraCaixa,
  JsonAcessosUsuario,
  jsonOperadores,
  type Operador,
  type Promocao,
  replace,
} from '../core/downloaded/records'
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { iniciaJSON } from '../core/lists'
import type { Parameters } from '../core/server/address'
import type { Service } from '../core/server/link'
import { configTerminal } from '../core/state'
import { store } from '../core/storage'
import { habiliatimerRefPrintLocal } from '../printing/device-queue'
import { encontraUsuarioLogado } from './operators'
import { hashPassword } from './passwords'
import { recebeConfiguracoes, recebeConfiguracoesTerminal } from './received-settings'
import { recebeSetoresImpressao, setorImpressaoSelecionado } from './sectors'

export interface Download {
  servico: Service
  /** What the user knows the list as. */
  nome: string
  parametros: () => Parameters
  /** Puts the reply in place. */
  recebe: (texto: string) => void
}

const none = (): Parameters => ({})
const venue = (): Parameters => ({ Parceiro: jsonConfiguracoes.IDParceiro })
const terminal = (): Parameters => ({ ...venue(), IDTerminal: configTerminal() })

const download = (
  servico: Service,
  nome: string,
  parametros: () => Parameters,
  recebe: (texto: string) => void,
): Download => ({ servico, nome, parametros, recebe })

/** What every screen and search reads as a text: a row that has none there mustn't stop them. */
const texts = ['Nome', 'Subgrupo', 'CodigoBarra']

function withTexts<T>(row: T): T {
  const fields = row as Record<string, unknown>
  for (const field of texts) if (field in fields) fields[field] = String(fields[field] ?? '')
  return row
}

/** Keeps the rows as they come. */
const rows =
  <T>(keep: (rows: T[]) => void) =>
  (texto: string): void =>
    keep(iniciaJSON<T[]>(texto).map(withTexts))

/** A server without the table answers with its name. */
const optional = (recebe: (texto: string) => void) => (texto: string) =>
  recebe(texto === 'Kiv Servidor OK' ? '' : texto)

/** A date of the server's in place of its text. */
const date = (text: unknown): Date | undefined => readDate(formatDateJson(text as string))

function recebePromocoes(promocoes: Promocao[]): void {
  for (const promocao of promocoes) {
    promocao.PromoDataInicio = date(promocao.PromoDataInicio)
    promocao.PromoDataFim = date(promocao.PromoDataFim)
  }
  replace.jsonPromocoes(promocoes)
}

// A remote pinpad goes on working with the operators and rights that it had when a download fails.
const keepOnPinPad = (key: string, list: unknown): void => {
  if (ehPinPadPOS()) store(key, JSON.stringify(list))
}

function recebeOperadores(operadores: Operador[]): void {
  for (const operador of operadores) operador.Senha = hashPassword(operador.Senha)
  replace.jsonOperadores(operadores)
  encontraUsuarioLogado()
  keepOnPinPad('jsonOperadores', jsonOperadores)
}

function recebeAcessos(texto: string): void {
  replace.JsonAcessosUsuario(iniciaJSON(texto))
  keepOnPinPad('JsonAcessosUsuario', JsonAcessosUsuario)
}

function recebeFormasDePagamento(texto: string): void {
  const formas = iniciaJSON<FormaDePagamento[]>(texto.replaceAll('|', '')).map(withTexts)
  for (const forma of formas) forma.TipoTEF ??= 1
  replace.jsonFormasDePagamento(formas)
}

function recebeDescontos(descontos: Desconto[]): void {
  const { IDParceiro } = jsonConfiguracoes
  for (const desconto of descontos) desconto.DataAtualizacao = date(desconto.DataAtualizacao)
  replace.jsonDescontos([
    // What these take off is typed by the operator.
    { ID: -2, Nome: 'R$ - POR VALOR', Valor: 0, IDParceiro },
    { ID: -1, Nome: '%  - PORCENTAGEM', Valor: 0, IDParceiro },
    ...descontos,
  ])
}

export const configuracoes = download(
  'RetornaConfiguracoes',
  'Configurações da loja',
  () => ({ Parceiro: 0, IDTerminal: configTerminal() }),
  recebeConfiguracoes,
)
export const configuracoesTerminal = download(
  'RetornaConfiguracoesTerminal',
  'Configurações do terminal',
  () => ({ IDTerminal: configTerminal() }),
  recebeConfiguracoesTerminal,
)
export const lojasIfood = download('RetornaMerchansIfood', 'Lojas do iFood', none, (texto) =>
  replace.jsonMerchansIfood(texto ? texto.split(',') : []),
)

export const combosNiveisProdutos = download(
  'RetornaCombosNiveisProdutos',
  'Opções dos combos',
  venue,
  rows(replace.jsonCombosNiveisProdutos),
)
export const operadores = download('RetornaOperadores', 'Operadores', venue, rows(recebeOperadores))
export const impressorasCaixa = download(
  'RetornaImpressorasCaixa',
  'Impressoras do caixa',
  terminal,
  rows((impressoras: ImpressoraCaixa[]) => {
    replace.jsonImpressorasCaixa(impressoras)
    // What the last run left unprinted goes on.
    habiliatimerRefPrintLocal(1000)
  }),
)
export const acessos = download('RetornaCargosAcessos', 'Acessos', venue, recebeAcessos)
export const setoresImpressao = download(
  'RetornaSetoresImpressao',
  'Setores de impressão',
  terminal,
  recebeSetoresImpressao,
)
export const locaisMonitor = download(
  'RetornaLocaisMonitor',
  'Locais de produção',
  () => ({ ...venue(), IDSetor: setorImpressaoSelecionado()?.ID ?? 0 }),
  rows(replace.jsonLocaisMonitor),
)

/** The menu and what sales need around it, in the order in which it is asked for. */
export const cardapio: readonly Download[] = [
  download('RetornaCombos', 'Combos', venue, rows(replace.jsonCombos)),
  download('RetornaCombosNiveis', 'Níveis dos combos', venue, rows(replace.jsonCombosNiveis)),
  combosNiveisProdutos,
  download(
    'RetornaCombosNiveisSubgrupos',
    'Subgrupos dos combos',
    venue,
    rows(replace.jsonCombosNiveisSubgrupos),
  ),
  download('RetornaSubGrupos', 'Subgrupos', terminal, rows(replace.jsonSubgrupos)),
  download('RetornaProdutos', 'Produtos', terminal, rows(replace.jsonProdutos)),
  download('RetornaProdutosCodigosBarra', 'Códigos de barras', none, rows(replace.jsonProdutosCodigosBarra)),
  download('RetornaPromocoes', 'Promoções', venue, rows(recebePromocoes)),
  download('RetornaProdutosPromocoes', 'Produtos em promoção', venue, rows(replace.jsonProdutosPromocoes)),
  download(
    'retornaProdutosLocalImpressao',
    'Locais de impressão',
    venue,
    optional(rows(replace.jsonProdutosLocalImpressao)),
  ),
  operadores,
  download('RetornaFormasDePagamento', 'Formas de pagamento', terminal, recebeFormasDePagamento),
  download(
    'RetornaFormasDePagamentoTipo',
    'Tipos de pagamento',
    terminal,
    rows(replace.jsonFormasDePagamentoTipo),
  ),
  download(
    'RetornaFormasDePagamentoBIN',
    'Bandeiras de cartões',
    terminal,
    optional(rows(replace.jsonFormasDePagamentoBIN)),
  ),
  impressorasCaixa,
  download('RetornaBalancas', 'Balanças', venue, rows(replace.jsonBalancas)),
  acessos,
  download('RetornaDescontos', 'Descontos', none, rows(recebeDescontos)),
  download('RetornaDescontosSubgrupos', 'Descontos por subgrupo', none, rows(replace.jsonDescontosSubgrupos)),
  download(
    'RetornaMotivosCancelamento',
    'Motivos de cancelamento',
    none,
    rows(replace.jsonMotivosCancelamento),
  ),
]
