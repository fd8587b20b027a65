// A server that doesn't answer says nothing: each call is watched for its own time.
import { bloqueiaForm, desbloqueiaForm } from '../../ui/blocking'
import type { Call } from './link'

/** Whoever covers the screen: it is free again when the last one has ended. */
const covering = new Set<object>()

/** Covers the screen if it is to be. Gives back how to free it. */
export function cover(screen: Call['screen'], ...look: Parameters<typeof bloqueiaForm>): () => void {
  const own = {}
  if (screen === 'covered') {
    covering.add(own)
    bloqueiaForm(...look)
  }
  return () => {
    if (covering.delete(own) && covering.size === 0) desbloqueiaForm()
  }
}

/** Covers the screen if the call asks so, and tells when its time is over. Gives back how to end the watch. */
export function watch(call: Call, expired?: () => void): () => void {
  const { servico, screen, time } = call
  const uncover = servico.includes('vendeTefMP') ? cover(screen, 'instrucao-mp.png', 400, '') : cover(screen)
  const timer = expired && screen !== 'unwatched' ? setTimeout(expired, time) : undefined
  return () => {
    clearTimeout(timer)
    uncover()
  }
}
