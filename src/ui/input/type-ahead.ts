// What is typed while the server thinks, or between two steps of a flow, happens when the screen is ready for it, in
// its order: a scanner doesn't wait, and a practised cashier doesn't either.

import { isBetweenSteps } from '../../core/calls'
import { isBlocked } from '../blocking'
import { type Form, topForm } from '../form'

const waiting: { event: KeyboardEvent; form: Form | undefined }[] = []
let typing = false
let failed = false

/** Whether a key has to wait for its turn: others came before it. */
export const comesAfterOthers = (): boolean => waiting.length > 0 && !typing

/** Keeps a key for later. */
export function typeAhead(event: KeyboardEvent): void {
  event.preventDefault()
  if (!event.repeat) waiting.push({ event, form: topForm() })
}

/** The step that the keys wait for has failed: they were meant for the screen that it would have led to. */
export function dropWhatWaits(): void {
  failed = isBlocked() || isBetweenSteps()
}

/** The failure is behind the user: what is typed from now on is meant for the screen as it is. */
export function stopDropping(): void {
  if (failed) waiting.length = 0
  failed = false
}

/** What a field takes. */
const isText = ({ key, ctrlKey, altKey }: KeyboardEvent): boolean =>
  !ctrlKey && !altKey && (key.length === 1 || key === 'Backspace' || key === 'Enter')

/** Types what has waited, until a key makes the screen busy again. */
export function typeWhatWaited(): void {
  if (!isBlocked() && !isBetweenSteps()) stopDropping()
  typing = true
  while (waiting.length && !isBlocked() && !isBetweenSteps()) {
    const { event, form } = waiting.shift()!
    // A field that opened since was expected. A question wasn't: nobody answers it unread.
    if (form === topForm() || (isText(event) && document.activeElement instanceof HTMLInputElement))
      type(event)
  }
  typing = false
}

/** Does what the browser would have done with a key. */
function type({ key, code, ctrlKey, altKey, shiftKey }: KeyboardEvent): void {
  const target = document.activeElement ?? document.body
  const again = new KeyboardEvent('keydown', {
    ...{ key, code, ctrlKey, altKey, shiftKey },
    bubbles: true,
    cancelable: true,
  })
  if (!target.dispatchEvent(again) || ctrlKey || altKey) return
  // The only way to type into a field that tells its masks and listeners as a hand does.
  if (key.length === 1) document.execCommand('insertText', false, key)
  else if (key === 'Backspace') document.execCommand('delete')
  else if (key === 'Enter' && target instanceof HTMLButtonElement) target.click()
}
