// What a terminal sends with a request: texts, read as what they stand for. Errors name the field and never repeat
// its value, which may be a password or a card's.

export class Parameters {
  #fields: URLSearchParams

  /** `sender`: the address that the request came from. */
  constructor(
    fields: string | URLSearchParams | Record<string, string>,
    readonly sender = '',
  ) {
    this.#fields = new URLSearchParams(fields)
  }

  has(name: string): boolean {
    return this.#fields.has(name)
  }

  /** Empty when it wasn't sent. */
  text(name: string): string {
    return this.#fields.get(name) ?? ''
  }

  /** 0 when it wasn't sent. The decimal mark may be a comma. */
  number(name: string): number {
    const value = Number(this.text(name).replace(',', '.'))
    if (!Number.isFinite(value)) throw new Error(`${name} deve ser numérico`)
    return value
  }

  flag(name: string): boolean {
    return ['1', 'true'].includes(this.text(name))
  }

  /** The records of a JSON text: one record counts as a list of one, and nothing as an empty list. */
  list<T>(name: string): T[] {
    try {
      return [JSON.parse(this.text(name) || '[]')].flat()
    } catch {
      throw new Error(`${name} não pôde ser lido`)
    }
  }

  /** Every field, for tests that look at what was sent. */
  all(): Record<string, string> {
    return Object.fromEntries(this.#fields)
  }
}
