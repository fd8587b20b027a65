// What the server is told to do wrong, and what tests read of what it received. Tests can make any service fail; without
// them, only somebody at `/cliente/` can, and only the programs and devices around a terminal.

export type Fault =
  /** Never answers, and does no work. */
  | 'drop'
  /** Does the work and never answers. */
  | 'lose'
  /** Answers twice. */
  | 'twice'
  /** Answers as if it had done the work, and hasn't. */
  | 'forget'
  /** Goes on saying what it said when this began. */
  | 'stale'
  /** Answers with a script that calls something else. */
  | 'break'
  /** Answers without the number of the request, which only the card program has. */
  | 'unnumbered'
  /** Does the work, and answers, after so many milliseconds. */
  | { delay: number }
  /** Does the work at once, and answers after so many milliseconds. */
  | { late: number }
  /** Tells an error, in the tags of the card program, and goes on with the work a moment later. Nobody else does that. */
  | { says: Readonly<Record<string, string | number>>; delay?: number }
  /** Does no work and answers with this failure. */
  | { refuse: string }
  /** Does no work and answers with this text. */
  | { answer: string }

/** What goes with a fault, whichever it is. */
type Details = Partial<Record<'delay' | 'late', number> & Record<'refuse' | 'answer', string>> & {
  says?: Readonly<Record<string, string | number>>
}

export const detailsOf = (fault: Fault | undefined): Details => (typeof fault === 'object' ? fault : {})

interface Received {
  service: string
  parameters: Record<string, string>
  port: number
  method: string
}

export class Switches {
  /** Every request, in the order in which they came; none of a server that isn't tested. */
  received: Received[] = []
  /** What a service goes on saying. */
  readonly #stale = new Map<string, string | readonly string[]>()
  #faults = new Map<string, Fault[]>()

  constructor(readonly ofTests = true) {}

  /** The next calls of a service go wrong in this way. */
  next(service: string, fault: Fault, times = 1): void {
    const faults = this.#faults.get(service) ?? []
    this.#faults.set(service, [...faults, ...Array<Fault>(times).fill(fault)])
  }

  /** A service works again. */
  works(service: string): void {
    this.#faults.delete(service)
  }

  /** What each call of a service brought. */
  calls(service: string): Record<string, string>[] {
    return this.received.filter((call) => call.service === service).map((call) => call.parameters)
  }

  /** All services work again, and nothing was received. */
  clear(): void {
    this.received = []
    this.#faults.clear()
  }

  /** The answer of a service, or the one that it stays at. */
  answer<Text extends string | readonly string[]>(
    service: string,
    fault: Fault | undefined,
    text: Text,
  ): Text {
    if (fault !== 'stale') this.#stale.delete(service)
    else if (!this.#stale.has(service)) this.#stale.set(service, text)
    return (this.#stale.get(service) as Text | undefined) ?? text
  }

  take(call: Received): Fault | undefined {
    if (this.ofTests) this.received.push(call)
    return this.#faults.get(call.service)?.shift()
  }
}
