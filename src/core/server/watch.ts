// A server that doesn't answer says nothing: each call is watched for its own time.
import { bloqueiaForm } from '../../ui/blocking'
import { html } from '../../ui/html'
import type { Call } from './link'

/** After this, whoever waits wants to know what for. */
const slowAfter = 5000

/** Covers the screen if it is to be, and soon says what is being waited for. Gives back how to free it. */
export function cover(screen: Call['screen'], waitsFor = ''): () => void {
  if (screen !== 'covered') return () => {}
  const covering = bloqueiaForm()
  const tell = () => covering.says(html`Aguardando o servidor:<br />${waitsFor}`)
  const timer = waitsFor ? setTimeout(tell, slowAfter) : undefined
  return () => {
    clearTimeout(timer)
    covering.end()
  }
}

/** Covers the screen if the call asks so, and tells when its time is over. Gives back how to end the watch. */
export function watch(call: Call, expired?: () => void): () => void {
  const { screen, time } = call
  const uncover = cover(screen)
  const timer = expired && screen !== 'unwatched' ? setTimeout(expired, time) : undefined
  return () => {
    clearTimeout(timer)
    uncover()
  }
}
