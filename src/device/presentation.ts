// The device's presentation facility: it opens a page of this application on a second display, and hands it texts.
import { pluginOf } from './plugins'

export interface PresentationSession {
  readonly state: 'connecting' | 'connected' | 'closed'
  postMessage(text: string): void
  close(): void
  onmessage?: (text: string) => void
  onstatechange?: () => void
}

export interface Presentation {
  initializeDisplayManager(): void
  requestSession(address: string): PresentationSession
}

export const multiScreenPlugin = 'QuelvaraPluginsIntegrationMultiScreen'

/** Fails where the device has none. */
export function presentation(): Presentation {
  const facility = pluginOf(multiScreenPlugin)
  if (!facility) throw new Error('Este aparelho não tem segunda tela')
  return facility as Presentation
}
