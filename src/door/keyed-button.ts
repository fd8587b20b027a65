// The buttons of the door's screens, which are worked by keys as much as by touch.
import type { Markup } from '../ui/html'
import { comTecla } from '../ui/input/usage'
import { button } from '../ui/parts'

/** A button that names its key, on terminals that have a keyboard. */
export const keyedButton = (
  text: string,
  key: string,
  touch: Markup,
  icon: string,
  look: Parameters<typeof button>[2] = '',
): Markup => button(comTecla(text, key), touch, look, icon)
