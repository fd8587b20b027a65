// The keypad, the list and the period dialog share who gets the answer: the one opened last answers.
import { executarFuncao } from '../../core/calls'
import type { Name } from '../../core/names'

export const asked = {
  /** Who receives the pick of the list or the dates of the period dialog; it is also the list's kind. */
  funcaoExecutar: '' as Name | '',
  /** Who receives the text of the keypad dialog. */
  funcaoTecladoExecutar: '' as Name | '',
}

/** Hands an answer on by name once its dialog has closed, so that the function may open the next one. */
export function answer(name: Name | '', value: string | number): void {
  if (name) (executarFuncao as (name: Name, value: string | number) => void)(name, value)
}
