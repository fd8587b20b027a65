// What modules declare while they load: forms, prompts, lists, integrations, printers.

/** Entries by their names. A second one under a name stops the start: it would silently hide the first. */
export class Registry<Key, Entry> extends Map<Key, Entry> {
  constructor(private readonly what: string) {
    super()
  }

  override set(key: Key, entry: Entry): this {
    if (this.has(key)) throw new Error(`Two ${this.what} are called ${key}`)
    return super.set(key, entry)
  }
}
