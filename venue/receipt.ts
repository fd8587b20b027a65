// Texts that the venue's server composes itself, in the markup of the printers.

const columns = 40

/** A title and lines of a name and a value. */
export function paper(title: string, lines: [name: string, value: string | number][]): string {
  const rows = lines.map(([name, value]) => `<n>${name}${String(value).padStart(columns - name.length)}</n>`)
  return [`<e>${title}</e>`, `<n>${'='.repeat(columns)}</n>`, ...rows].map((row) => `${row}|qbr|`).join('')
}
