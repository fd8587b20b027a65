// What the keypad dialog knows of each prompt. Every subsystem declares its own beside the screen that asks:
//
//     keypadFor({ answer: 'defineVendaQuantidade', title: 'Quantidade', icon: 'calculadora.png' })
import type { Name } from '../core/names'
import type { Markup } from './html'

/** A key of its own beside the digits: `*` above OK, and `/` beside it. The keyboard's `*` and F3 press the first. */
export interface ExtraKey {
  /** What assistive technology calls it. */
  label: string
  face: Markup | string
  run: () => void
}

export interface Prompt {
  /** The function, or the functions, that receive the typed text. */
  answer: Name | readonly Name[]
  /** The placeholder when absent. */
  title?: string | (() => string)
  /** A picture of `imagens`; an empty text shows none. */
  icon?: string | (() => string)
  /** Letters instead of digits. With `open`, the letters show at once where inputs take no focus. */
  letters?: boolean | 'open'
  /** How many characters fit. */
  maximum?: number
  star?: () => ExtraKey | undefined
  slash?: () => ExtraKey | undefined
  /** What the typed text stands for, told above it: the name of an operator, of a product. */
  describe?: (texto: string) => string
  /** Leaves the dialog open after OK: the answer closes it or asks on. */
  staysOpen?: boolean
  /** Runs when the dialog closes, answered or not: usually the way back to a screen. Takes the return name. */
  onClose?: (retorno: Name | '') => void
}

const prompts = new Map<string, Prompt>()

/** Declares a prompt, at the top level of a module. */
export function keypadFor(prompt: Prompt): void {
  for (const answer of [prompt.answer].flat()) prompts.set(answer, prompt)
}

export const promptOf = (answer: Name | ''): Partial<Prompt> => prompts.get(answer) ?? {}
