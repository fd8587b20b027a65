// A guest who has been here before is found by a document or the phone, and nothing more is typed.

import { formatDateJson, readDate } from '../../core/dates'
import { validarCPF } from '../../core/documents'
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { readAll } from '../../core/shape'
import { capitalize } from '../../core/text'
import { listaClientes } from '../../delivery/customers/rows'
import { desbloqueiaForm } from '../../ui/blocking'
import { chamaListaModal } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { msgKiv } from '../../ui/dialogs/message'
import { html } from '../../ui/html'
import { messageText, Toast, toastFailure } from '../../ui/toast'
import { BloquearPortaria, ClientePortaria, desk, focarCampoSexo, preencheSexo, typed, write } from './fields'
import { carregaFooterPortaria } from './footer'
import { pedeCampo } from './prompts'
import { camposDoDocumento, temPipe } from './scanned'

const searched = ['RG', 'CPF', 'Telefone'] as const
const scannable = ['RG', 'CPF', 'DDD', 'Telefone', 'Nome'] as const
type Scannable = (typeof scannable)[number]

/** The field that a new guest goes on with, by what wasn't found. */
let next: Scannable = 'CPF'
let jsonClientePesquisado: ClientePortaria[] = []

/** Looks for the guest by a field that was just filled, when it is all that tells who they are. Whether it does. */
export function procuraClientePortaria(name: Scannable): boolean {
  const text = typed(name)
  const filled = searched.filter(typed)
  if (temPipe(text)) chamaWsClientePortaria({ [name === 'Nome' ? 'DDD' : name]: text })
  // What is typed over a loaded guest changes that guest.
  else if (desk.jsonClienteSelecionado || filled.length !== 1 || filled[0] !== name) return false
  else if (name === 'Telefone') procurarClientesTelefonePortaria()
  else chamaWsClientePortaria({ [name]: text })
  return true
}

/** Whether a text may stand in the CPF field; that it may not is told. */
export function cpfDigitadoOK(texto: string): boolean {
  const ok = !texto || temPipe(texto) || validarCPF(texto)
  if (!ok) Toast('CPF inválido')
  return ok
}

export function procurarClientesTelefonePortaria(): void {
  chamaWsClientePortaria({ DDD: typed('DDD'), Telefone: typed('Telefone') })
}

function chamaWsClientePortaria({ DDD = '', Telefone = '', CPF = '', RG = '' }): void {
  next = Telefone ? 'Nome' : CPF ? 'Telefone' : 'CPF'
  const Parametros = { DDD, Telefone, CPF, RG, Nome: '' }
  ChamaServicoAjax('RetornaCadastroClientesPortaria', 'retornachamaWsClientePortaria', Parametros)
}

export function retornachamaWsClientePortaria(texto: string, _chamada: Call): void {
  // There is a queue outside.
  desbloqueiaForm(1)
  if (texto.trim().startsWith('ERRO')) {
    toastFailure(texto)
    return
  }
  try {
    jsonClientePesquisado = readAll(ClientePortaria, texto)
  } catch (error) {
    toastFailure(`${texto} - ${messageText(error)}`)
    return
  }
  if (jsonClientePesquisado.length > 1) chamaListaModal('SelecionaClientePortariaSelecionado', 'Clientes')
  else SelecionaClientePortariaSelecionado(0)
}

listKind('SelecionaClientePortariaSelecionado', {
  ...listaClientes,
  rows: () =>
    jsonClientePesquisado.map((guest) => ({
      ...guest,
      DDD: guest.DDD ?? '',
      Telefone: guest.Telefone ?? '',
    })),
})

/** Loads a guest that was found; any other position goes on with a new one. */
export function SelecionaClientePortariaSelecionado(linha: number): void {
  const cliente = jsonClientePesquisado[linha]
  desk.jsonClienteSelecionado = cliente && { ...cliente }
  BloquearPortaria(Boolean(cliente))
  carregaFooterPortaria()
  if (cliente) preencheClientePesquisadoSelecionado(cliente)
  else segueCadastroNovoPortaria()
}

function preencheClientePesquisadoSelecionado(cliente: ClientePortaria): void {
  const { CPF, RG, DDD, Telefone, Nome } = cliente
  const born = readDate(formatDateJson(cliente.DataNascimento, false))
  write({ CPF, RG, DDD, Telefone, Nome })
  write({
    Dia: born?.getDate(),
    Mes: born && born.getMonth() + 1,
    Ano: born && String(born.getFullYear()).slice(-2),
  })
  preencheSexo(Boolean(cliente.Sexo ?? true))
  focarCampoSexo()
  if (cliente.Bloqueado) avisaClienteBloqueado(cliente)
}

export function avisaClienteBloqueado({ Nome, CPF, RG, MotivoBloqueio }: ClientePortaria): void {
  msgKiv(html`<p><b>CLIENTE BLOQUEADO</b>
    <br />Nome: ${capitalize(Nome)}<br />CPF: ${CPF}<br />RG: ${RG}<br />Motivo: ${MotivoBloqueio}</p>`)
}

function segueCadastroNovoPortaria(): void {
  const record = scannable.map(typed).find(temPipe)
  if (record) {
    write(camposDoDocumento(record))
    focarCampoSexo()
  } else pedeCampo(next)
}
