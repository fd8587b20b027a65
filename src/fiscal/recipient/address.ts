// The address of an NF-e's recipient: one of his own, or one from the street register, found by postal code or by city.
import { guard } from '../../core/calls'
import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { plain } from '../../core/text'
import { editaEndereco } from '../../delivery/customers/address-form'
import { EnderecoCliente, Localidade, Rua } from '../../delivery/customers/records'
import {
  FormataListaClientesSelecionadosRuas,
  FormataListaProcuraRuas,
  marcaEditarEndereco,
} from '../../delivery/customers/rows'
import { leRegistros } from '../../delivery/replies'
import { chamaListaModal, fecharTELAListaModal, novo } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { perguntaTexto } from '../../ui/dialogs/prompt'
import { action } from '../../ui/html'
import { focoCombo } from '../../ui/input/inputs'
import { escreveFichaConsumidor, idDoCampo } from './fields'
import type { EnderecoNFe } from './rules'
import { identificacao } from './state'

let enderecos: EnderecoCliente[] = []
let cidades: Localidade[] = []
let ruas: Rua[] = []

/** A street, or a house on it, as an NF-e names it. */
export function enderecoParaNFe(lugar: Rua | EnderecoCliente): EnderecoNFe {
  const { Tipo, Nome, Bairro, Cidade, UF, CEP, IBGE } = lugar
  const house = 'Numero' in lugar ? { Numero: lugar.Numero, Complemento: lugar.Complemento } : undefined
  return {
    Logradouro: `${Tipo} ${Nome}`.trim(),
    Numero: '',
    Complemento: '',
    ...house,
    Bairro,
    Cidade,
    UF,
    CEP,
    IBGE,
  }
}

// The customer's own

export function ofereceEnderecos(): void {
  const { cliente } = identificacao
  if (cliente)
    ChamaServicoAjax('RetornaRuasClientesDelivery', 'retornaEnderecosClienteNfe', {
      IDParceiro: jsonConfiguracoes.IDParceiro,
      Cliente: cliente.ID,
      GUID: cliente.GUID,
      GUIDPedido: '',
      IDPedido: 0,
    })
  else guard(perguntaUFouCEP)
}

export async function retornaEnderecosClienteNfe(texto: string): Promise<void> {
  const found = leRegistros(EnderecoCliente, texto)
  if (!found) return
  enderecos = found
  if (found.length) chamaListaModal('SelecionaRuaClienteNfeSelecionado', 'Endereços')
  else await perguntaUFouCEP()
}

listKind('SelecionaRuaClienteNfeSelecionado', {
  rows: () => enderecos,
  row: FormataListaClientesSelecionadosRuas,
  aside: (endereco, it) => marcaEditarEndereco(endereco, action('editaRuaClienteNfeSelecionado', it)),
  buttons: () => [novo],
})

export function editaRuaClienteNfeSelecionado(it: number): void {
  editaEndereco(enderecos[it]!, {
    IDCliente: identificacao.cliente?.ID,
    recarrega() {
      fecharTELAListaModal()
      ofereceEnderecos()
    },
  })
}

/** −1 looks for another address. */
export async function SelecionaRuaClienteNfeSelecionado(it: number): Promise<void> {
  const endereco = enderecos[it]
  if (endereco) escreveFichaConsumidor(enderecoParaNFe(endereco))
  else await perguntaUFouCEP()
}

// The street register

async function perguntaUFouCEP(): Promise<void> {
  const typed = (await perguntaTexto('QUAL UF/CEP?', { texto: jsonConfiguracoes.UF }))?.trim().toUpperCase()
  if (!typed) return
  if (/\d/.test(typed)) pesquisaLogradouros(typed)
  else
    ChamaServicoAjax(
      'RetornaCidadesBairros',
      'retornaCidadesNfe',
      { IDParceiro: jsonConfiguracoes.IDParceiro },
      { context: typed },
    )
}

export function retornaCidadesNfe(texto: string, { context: UF }: Call<string>): void {
  const ofState = leRegistros(Localidade, texto)?.filter((place) => place.UF === UF)
  if (!ofState) return
  cidades = [...new Map(ofState.map((place) => [place.Cidade, place])).values()]
  chamaListaModal('SelecionaCidadeSimplesNfe', 'Cidades')
}

listKind('SelecionaCidadeSimplesNfe', { rows: () => cidades, text: ({ Cidade }) => Cidade })

export async function SelecionaCidadeSimplesNfe(it: number): Promise<void> {
  const { Cidade, UF, IBGE } = cidades[it]!
  escreveFichaConsumidor({ Cidade, UF, IBGE })
  const street = (await perguntaTexto('Logradouro?'))?.trim()
  if (street) pesquisaLogradouros(street, Cidade)
}

function pesquisaLogradouros(Texto: string, Cidade = ''): void {
  ChamaServicoAjax(
    'PesquisaRuas',
    'retornaLogradourosNfe',
    { IDParceiro: jsonConfiguracoes.IDParceiro, Texto },
    { context: Cidade },
  )
}

export function retornaLogradourosNfe(texto: string, { context: Cidade }: Call<string>): void {
  const found = leRegistros(Rua, texto)?.filter((rua) => !Cidade || plain(rua.Cidade) === plain(Cidade))
  if (!found) return
  ruas = found
  chamaListaModal('SelecionaCidadeNfe', 'Logradouros')
}

listKind('SelecionaCidadeNfe', { rows: () => ruas, row: FormataListaProcuraRuas })

export function SelecionaCidadeNfe(it: number): void {
  escreveFichaConsumidor(enderecoParaNFe(ruas[it]!))
  focoCombo(idDoCampo('Numero'))
}
