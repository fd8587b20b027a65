// A server that doesn't answer says nothing: each call is watched for its own time.
import { bloqueiaForm, desbloqueiaForm } from '../ui/blocking'
import type { Call } from './link'

/** The calls that cover the screen: it is free again when the last one has ended. */
const covering = new Set<Call>()

/** Covers the screen if the call asks so, and tells when its time is over. Gives back how to end the watch. */
export function watch(call: Call, expired?: () => void): () => void {
  if (call.screen === 'covered') {
    covering.add(call)
    if (call.servico.includes('vendeTefMP')) bloqueiaForm('instrucao-mp.png', 400, '')
    else bloqueiaForm()
  }
  const timer = expired && call.screen !== 'unwatched' ? setTimeout(expired, call.time) : undefined
  return () => {
    clearTimeout(timer)
    if (covering.delete(call) && covering.size === 0) desbloqueiaForm()
  }
}
