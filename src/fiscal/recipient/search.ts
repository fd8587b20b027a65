// Looks among the venue's customers for the consumer of a sale.
import { ehComanda } from '../../core/downloaded/terminal-kind'
import { ChamaServicoAjax } from '../../core/server/link'
import { chamaFormClienteCadastr } from '../../delivery/customers/register'
import { listaClientes } from '../../delivery/customers/rows'
import {
  buscaDeCliente,
  chamaWsTelefonesClienteDelivety,
  depoisDosTelefones,
  leClientes,
} from '../../delivery/customers/search'
import { origensBusca, state } from '../../delivery/state'
import { chamaListaModal } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { chamaFrmCliNfce } from './screen'

let textoBuscado = ''

/** Looks for a document, a phone, an e-mail address or a name. Nothing typed leads to a new consumer. */
export function chamaClienteNfceEmail(texto: string): void {
  state.OrigemBuscaCliente = origensBusca.consumidor
  textoBuscado = texto.trim()
  if (textoBuscado)
    ChamaServicoAjax(
      'RetornaClientesDelivery',
      'retornachamaClienteNfceEmail',
      buscaDeCliente({ Telefone: textoBuscado }),
    )
  else chamaFrmCliNfce('')
}

export function retornachamaClienteNfceEmail(texto: string): void {
  const found = leClientes(texto)
  if (!found) return
  state.jsonClientePesquisado = found
  if (found.length > 1) chamaListaModal('SelecionaClienteNfeSelecionado', 'Clientes')
  else if (found.length) SelecionaClienteNfeSelecionado(0)
  else chamaFrmCliNfce(textoBuscado)
}

listKind('SelecionaClienteNfeSelecionado', listaClientes)

/** Goes on with a customer who was found; −1 registers a new one, which an order pad does on the consumer screen. */
export function SelecionaClienteNfeSelecionado(it: number): void {
  const cliente = state.jsonClientePesquisado[it]
  if (cliente) chamaWsTelefonesClienteDelivety(depoisDosTelefones.consumidor, cliente)
  else if (ehComanda()) chamaFrmCliNfce(textoBuscado)
  else chamaFormClienteCadastr(textoBuscado)
}
