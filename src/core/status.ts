// The connection's state, as the footer of the sales screen shows it.
import { draw, html } from '../ui/html'

/** -1 before anything was sent, 0 all well, 1 records on their way, 2 the connection failed. */
type ConnectionStatus = -1 | 0 | 1 | 2
export let statusAtualInternet: ConnectionStatus = -1

const pictures: Partial<Record<ConnectionStatus, { image: string; text: string }>> = {
  1: { image: 'upload.gif', text: 'Enviando registros ao servidor' },
  2: { image: 'atencao.gif', text: 'Sem conexão com o servidor' },
}

export function carregaStatusComunicacao(status: ConnectionStatus = 0): void {
  if (status === statusAtualInternet) return
  statusAtualInternet = status
  const cell = document.getElementById('ftbVendasStatus')
  const shown = pictures[status]
  if (cell)
    draw(
      cell,
      shown &&
        html`<img src="imagens/${shown.image}" title="${shown.text}" alt="${shown.text}" width="20" height="20" />`,
    )
}
