// What the lists of tables and cards share: those of a group, and those of a promoter.

import table from 'lucide-static/icons/concierge-bell.svg'
import card from 'lucide-static/icons/id-card.svg'
import add from 'lucide-static/icons/plus.svg'
import removeAll from 'lucide-static/icons/trash-2.svg'
import { ehCartao } from '../core/state'
import { ehPOS } from '../device/models'
import { glyph } from '../ui/builders'
import type { ListButton } from '../ui/dialogs/list-kinds'
import type { Markup } from '../ui/html'
import { comTecla } from '../ui/input/usage'

export const marcaDeConta = (): Markup => glyph(ehCartao() ? card : table)

/** "Todos" takes all of them off, and "Adicionar" asks for more. A card terminal has a use of its own for F4. */
export const botoesTodosAdicionar = (todos: () => void, adicionar: () => void): ListButton[] => [
  {
    text: comTecla('Todos', 'F4'),
    icon: removeAll,
    look: 'danger',
    key: ehPOS() ? undefined : 'F4',
    run: todos,
  },
  { text: comTecla('Adicionar', 'F7'), icon: add, key: 'F7', run: adicionar },
]
