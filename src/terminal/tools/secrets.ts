// Records as a person may read them: passwords, PINs, keys and tokens give way to numbered marks, and come back for
// these marks wherever they stand after an edit.

const mark = '•••• oculto '

const isSecret = (field: string): boolean =>
  /senha|passw|token|secret|chave|key/i.test(field) || /(^pin|Pin|PIN|_pin)(?!_?[Pp][Aa][Dd])/.test(field)

/** A text that holds a record of its own, as a device's answer does. */
function inner(value: unknown): unknown {
  if (typeof value !== 'string' || !/^\s*[[{]/.test(value)) return undefined
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}

/** A copy in which `change` has had every value, also those inside texts that hold records. */
function changed(data: unknown, change: (value: unknown, field: string) => unknown): unknown {
  return JSON.parse(JSON.stringify(data), (field, value) => {
    const record = inner(value)
    const after = record && JSON.stringify(changed(record, change))
    // A text in which nothing has changed keeps its every blank.
    return change(record && after !== JSON.stringify(record) ? after : value, field)
  })
}

export class Secrets {
  readonly #hidden: unknown[] = []

  hide(data: unknown): unknown {
    return changed(data, (value, field) =>
      value && isSecret(field) ? mark + this.#hidden.push(value) : value,
    )
  }

  restore(data: unknown): unknown {
    return changed(data, (value, field) => {
      if (typeof value !== 'string' || !value.startsWith(mark)) return value
      const secret = this.#hidden[Number(value.slice(mark.length)) - 1]
      if (secret === undefined) throw new Error(`O valor oculto de ${field} foi alterado`)
      // A secret may be a record that holds others.
      return this.restore(secret)
    })
  }
}
