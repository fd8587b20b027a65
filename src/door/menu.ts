// The ways from the sales screen to the door and its cards: rows of the side menu, and keys.
import portaria from 'lucide-static/icons/door-open.svg'
import foguete from 'lucide-static/icons/rocket.svg'
import procura from 'lucide-static/icons/user-search.svg'
import cartoes from 'lucide-static/icons/wallet-cards.svg'
import raio from 'lucide-static/icons/zap.svg'
import { ehComanda, ehTerminalDeSaida } from '../core/downloaded/kinds'
import { ehMesaCartao } from '../core/state'
import { retMesaAtual } from '../tables/account'
import type { Key } from '../ui/keys'
import type { MenuEntry } from '../ui/side-menu'
import { Toast } from '../ui/toast'
import { PortariaRapida, VendaRapida } from './cards/quick-sale'
import { chamaPortaria } from './desk/screen'
import { chamaGerarCartoes } from './ranges/screen'
import { chamaPortariaProcura } from './search/screen'
import { comCartoesGerados, comPortaria } from './state'

export function doorEntries(): (MenuEntry | false)[] {
  if (ehTerminalDeSaida()) return []
  return [
    ehMesaCartao() && { icon: raio, text: 'Venda Rápida', run: VendaRapida },
    comPortaria() && { icon: foguete, look: 'off', text: 'Portaria Rápida', run: PortariaRapida },
    comPortaria() && { icon: portaria, text: 'Portaria', key: 'Ctrl+P', run: chamaPortaria },
    comPortaria() && { icon: procura, text: 'Procura Portaria', key: 'Ctrl+O', run: chamaPortariaProcura },
    comCartoesGerados() &&
      !ehComanda() && { icon: cartoes, text: 'Gerar Cartões', key: 'Ctrl+G', run: chamaGerarCartoes },
  ]
}

export const doorKeys = (): Key[] =>
  [
    comCartoesGerados() && { key: 'Ctrl+G', text: 'Gerar Cartoes', run: chamaGerarCartoes },
    comPortaria() && { key: 'Ctrl+O', text: 'Procura Portaria', run: chamaPortariaProcura },
    comPortaria() && { key: 'Ctrl+P', text: 'Portaria', run: chamaPortaria },
  ].filter((key) => key !== false)

/** The door's screens open between two cards. Whether one is in service, which is told. */
export function temCartaoEmAndamento(): boolean {
  const inService = retMesaAtual() > 0
  if (inService) Toast('Finalize ou cancele o pedido atual')
  return inService
}
