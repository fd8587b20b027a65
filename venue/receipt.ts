// Texts for the venue's printers: 40 columns, or 20 in the large and in the white-on-black letters.

const columns = 40
const end = '|qbr|'

/** Lines of at most so many characters, broken between words. */
function wrapped(text: string, width: number): string[] {
  const lines = ['']
  for (const word of text.split(' ')) {
    const last = lines.at(-1)!
    if (last && last.length + 1 + word.length > width) lines.push(word)
    else lines[lines.length - 1] = last ? `${last} ${word}` : word
  }
  return lines.flatMap((line) => line.match(new RegExp(`.{1,${width}}`, 'g')) ?? [''])
}

const centred = (text: string, width: number): string =>
  text.padStart(Math.floor((width + text.length) / 2)).padEnd(width)

const each = (lines: string[], open: string, close: string): string =>
  lines.map((line) => `${open}${line}${close}${end}`).join('')

export const plain = (text: string): string => each(wrapped(text, columns), '<n>', '</n>')
export const bold = (text: string): string => each(wrapped(text, columns), '<n><b>', '</b></n>')
export const large = (text: string): string =>
  each(
    wrapped(text, columns / 2).map((line) => centred(line, columns / 2)),
    '<e>',
    '</e>',
  )
export const inverse = (text: string): string =>
  each(
    wrapped(text, columns / 2).map((line) => centred(line, columns / 2)),
    '<f>',
    '</f>',
  )
export const rule = (sign: string): string => plain(sign.repeat(columns))

/** A name at the left and its value at the right. */
export const pair = (name: string, value: string | number): string =>
  plain(name + String(value).padStart(columns - name.length))

/** A title and lines of a name and a value. */
export const paper = (title: string, lines: [name: string, value: string | number][]): string =>
  [large(title), rule('='), ...lines.map(([name, value]) => pair(name, value))].join('')
