/** Random choices that are the same each time for the same seed. */
export class Dice {
  #state: number
  constructor(seed: number) {
    this.#state = seed
  }

  /** Returns a number from 0 to just below 1. */
  #throw(): number {
    this.#state = (this.#state + 0x6d2b79f5) | 0
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  /** Returns a whole number from 1 to `most`. */
  upTo = (most: number): number => 1 + Math.floor(this.#throw() * most)
  hits = (ofHundred: number): boolean => this.#throw() * 100 < ofHundred
  oneOf = <T>(all: readonly T[]): T => all[Math.floor(this.#throw() * all.length)]!
  someOf = <T>(all: readonly T[], most: number): T[] =>
    Array.from({ length: this.upTo(most) }, () => this.oneOf(all))
}
