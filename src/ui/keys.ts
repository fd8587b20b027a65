// One listener hands each key to the form on top, so that a key pressed over a dialog never acts on the sale below.
import { isBlocked } from '../core/blocking'
import { guard } from '../core/calls'
import { cancelTop, topForm } from './form'

export interface Key {
  /** A key as the browser names it (`F8`, `Enter`, `+`) or by its place (`NumpadAdd`), after `Ctrl+`, `Alt+` or `Shift+`. */
  key: string
  /** What the key does, for menus, footers and the help list. Without it the key isn't listed. */
  text?: string
  /** Whether the key acts now; always when absent. */
  when?: () => boolean
  run: (event: KeyboardEvent) => unknown
}

/** Whether a pressed key is the named one. */
export function isKey(event: KeyboardEvent, name: string): boolean {
  const parts = name.split(/\+(?=.)/)
  const key = parts.pop()!
  if (event.ctrlKey !== parts.includes('Ctrl') || event.altKey !== parts.includes('Alt')) return false
  if (parts.includes('Shift') && !event.shiftKey) return false
  return event.code === key || event.key.toLowerCase() === key.toLowerCase()
}

export function dispatchKeys(window: Window): void {
  window.addEventListener('keydown', (event) => {
    // Held down, Enter would answer a dialog and then act on what lies below it.
    if (isBlocked() || (event.repeat && event.key === 'Enter')) return event.preventDefault()
    const top = topForm()
    const taken = top?.keys?.().find((key) => isKey(event, key.key) && (key.when?.() ?? true))
    if (taken) {
      event.preventDefault()
      guard(() => taken.run(event))
    } else if (event.key === 'Escape') {
      event.preventDefault()
      guard(cancelTop)
    } else if (top?.onKey) guard(() => top.onKey!(event))
  })
}
