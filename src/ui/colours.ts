// Colours that the venue chose for its buttons. They arrive as texts, and only a colour gets through.
import './colours.css'
import { html, type Markup } from './html'

/** A colour of the venue's: a name, a code, or red, green and blue between commas or semicolons. */
export function colour(text: string | null | undefined, otherwise: string): string {
  const written = (text ?? '').trim()
  if (/^\d{1,3}(\s*[,;]\s*\d{1,3}){2}$/.test(written)) return `rgb(${written.replaceAll(';', ',')})`
  return /^(#[\da-f]{3,8}|[a-z]+)$/i.test(written) ? written : otherwise
}

/** The attributes of a button in the venue's colours. Pressed, it turns grey. */
export const coloured = (
  background: string | null | undefined,
  text: string | null | undefined,
  classes = '',
): Markup =>
  html`class="coloured ${classes}" style="--fill: ${colour(background, '#e0ffff')}; --on-fill: ${colour(text, '#000')}"`
