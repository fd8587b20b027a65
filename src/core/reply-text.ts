// Reads a reply that came as text, over the device plug-in: one call of a named function with one text.
import { NoReply, type Reply } from './reply-frame'

const call =
  /^\s*(?:\/\*.*?\*\/\s*)?([A-Za-z_$][\w$]*)\s*\(\s*(?:("(?:[^"\\]|\\.)*")|'((?:[^'\\]|\\.)*)'|(-?\d+(?:\.\d+)?))?\s*\)\s*;?\s*$/s

/** JSON knows fewer escapes than a script: the others stand for the character itself. */
const unescapeText = (quoted: string): string =>
  JSON.parse(
    quoted
      .replace(/\\x([0-9a-f]{2})/gi, '\\u00$1')
      .replace(/\\(?!["\\/bfnrtu])(.)/gs, '$1')
      .replace(/[\n\r\t]/g, (character) => ({ '\n': '\\n', '\r': '\\r', '\t': '\\t' })[character]!),
  )

const doubleQuoted = (single: string): string =>
  single.replace(/\\(.)|"/gs, (found, escaped) => (found === '"' ? '\\"' : escaped === "'" ? "'" : found))

export function readReply(script: string, names: readonly string[]): Reply {
  const [, name, double, single, number] = call.exec(script) ?? []
  if (!name || !names.includes(name)) throw new NoReply('garbled')
  if (double !== undefined) return { name, text: unescapeText(double) }
  if (single !== undefined) return { name, text: unescapeText(`"${doubleQuoted(single)}"`) }
  return { name, text: number ?? '' }
}
