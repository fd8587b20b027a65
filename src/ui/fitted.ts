// A name on a button, in letters as large as the button allows: read from a metre, and no word broken in two.
import './fitted.css'
import { html, type Markup } from './html'

let pen: CanvasRenderingContext2D | null | undefined

/** How wide a text is, measured in its own size. */
function widthOf(text: string): number {
  if (pen === undefined) {
    pen = document.createElement('canvas').getContext('2d')
    if (pen) pen.font = `600 100px ${getComputedStyle(document.body).fontFamily}`
  }
  // Where nothing is painted, any width will do.
  return pen ? pen.measureText(text).width / 100 : text.length / 2
}

const blank = 0.28

/** On how many lines words of these widths stand. */
function linesOf(words: readonly number[], width: number): number {
  let lines = 1
  let used = 0
  for (const word of words) {
    if (used && used + blank + word > width) {
      lines++
      used = word
    } else used += (used && blank) + word
  }
  return lines
}

/** A text in the largest letters that keep it on so many lines. */
export function fitted(text: string, lines: number): Markup {
  const words = text.split(/\s+/).map(widthOf)
  let width = Math.max(...words)
  while (linesOf(words, width) > lines) width *= 1.05
  return html`<span class="fitted" style="--widest: ${width.toFixed(2)}">${text}</span>`
}
