// Fiscal documents that are still unsent. Whoever opens or closes the cash hears of them, one after another.
import { type Call, ChamaServicoAjax } from '../core/server/link'
import { chamaMsgDaz, notify } from '../ui/dialogs/message'

/** What goes on once they were read, told whether there were any. */
type Depois = (pendentes: boolean) => void

let listMsgAlerta: string[] = []
let afterAlerts = (): void => {}

/** A closing waits for the answer; after an opening the sales go on meanwhile. */
export function chamaVerificaTemNfceResolver(depois?: Depois): void {
  ChamaServicoAjax(
    'temNFCePraResolver',
    'retornaverificaTemNfceResolver',
    { Completo: 'Sim' },
    { context: depois, screen: depois ? 'covered' : 'free', time: 10000 },
  )
}

export function retornaverificaTemNfceResolver(texto: string, { context }: Call<Depois | undefined>): void {
  const alertas = texto.split('<br><br>').filter((alerta) => alerta.trim())
  if (!context) {
    for (const alerta of alertas) notify(alerta)
    return
  }
  listMsgAlerta = alertas
  const pendentes = alertas.length > 0
  afterAlerts = () => context(pendentes)
  iniciaChamaMensagemAlertaPadrao()
}

/** Shows the next document, and goes on to the one after it. */
export function iniciaChamaMensagemAlertaPadrao(): void {
  const alerta = listMsgAlerta.shift()
  if (alerta) chamaMsgDaz('iniciaChamaMensagemAlertaPadrao', alerta)
  else afterAlerts()
}
