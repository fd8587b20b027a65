// What tests tell the server to do wrong, and what they read of what it received. A server that wasn't started for
// tests never looks at this.

export type Fault =
  /** Never answers, and does no work. */
  | 'drop'
  /** Does the work and never answers. */
  | 'lose'
  /** Answers twice. */
  | 'twice'
  /** Answers with a script that calls something else. */
  | 'break'
  /** Answers after so many milliseconds. */
  | { delay: number }
  /** Does no work and answers with this failure. */
  | { refuse: string }
  /** Does no work and answers with this text. */
  | { answer: string }

interface Received {
  service: string
  parameters: Record<string, string>
  port: number
  method: string
}

export class Switches {
  /** Every request, in the order in which they came. */
  received: Received[] = []
  #faults = new Map<string, Fault[]>()

  /** The next calls of a service go wrong in this way. */
  next(service: string, fault: Fault, times = 1): void {
    const faults = this.#faults.get(service) ?? []
    this.#faults.set(service, [...faults, ...Array<Fault>(times).fill(fault)])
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

  take(call: Received): Fault | undefined {
    this.received.push(call)
    return this.#faults.get(call.service)?.shift()
  }
}
