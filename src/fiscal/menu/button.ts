// Where the law asks for a fiscal menu, the button of the sales screens that leads to it says so.
import './button.css'
import { ehSC } from '../rules'

export function montaMenusFiscal(): void {
  document.documentElement.toggleAttribute('data-menu-fiscal', ehSC())
}
