// Blocking a guest as a person: the door refuses them from then on, whatever the card.
import { type Call, ChamaServicoAjax } from '../core/server/link'
import { ConverteBoolean, capitalize, reasonIn } from '../core/text'
import { perguntaTexto } from '../ui/dialogs/prompt'
import { Toast, toastFailure } from '../ui/toast'

interface Cliente {
  ID: number
  Nome: string
}
/** What the screen that asked does once the server has it. */
type Done = (Bloqueado: boolean, Motivo: string) => void

/** Asks why, and blocks a guest. Without a reason nothing happens. */
export async function BloqueiaClientePortaria(cliente: Cliente, done: Done): Promise<void> {
  const assunto = { takes: capitalize(cliente.Nome) }
  const motivo = (await perguntaTexto('Motivo para bloqueio?', { assunto }))?.trim()
  if (motivo) BloqueiaDesbloqueiaClientePortaiaFinal(true, motivo, cliente, done)
}

export function BloqueiaDesbloqueiaClientePortaiaFinal(
  bloqueia: boolean,
  Motivo: string,
  { ID, Nome }: Cliente,
  done: Done,
): void {
  ChamaServicoAjax(
    'BloqueiaDesbloqueiaClientePortaria',
    'retornaBloqueiaDesbloqueiaClientePortaia',
    { ID, Bloqueio: ConverteBoolean(bloqueia), Motivo },
    { context: { Nome, done } },
  )
}

export function retornaBloqueiaDesbloqueiaClientePortaia(
  texto: string,
  { Parametros, context: { Nome, done } }: Call<{ Nome: string; done: Done }>,
): void {
  if (!gravouNaPortaria(texto)) return
  const blocked = Parametros.Bloqueio === '1'
  Toast(`Cliente ${blocked ? 'BLOQUEADO' : 'DESBLOQUEADO'} com sucesso\n${capitalize(Nome)}`)
  done(blocked, String(Parametros.Motivo))
}

/** Whether the server has saved a change to a guest or a registration; why not is told. */
export function gravouNaPortaria(texto: string): boolean {
  if (Number(texto) > 0) return true
  toastFailure(reasonIn(texto, 'Erro ao gravar os dados'))
  return false
}
