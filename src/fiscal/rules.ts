// What the law of the venue's state asks of its screens.
import { jsonConfiguracoes } from '../core/downloaded/settings'

/** In Santa Catarina prices show only while a payment is being taken. */
export const ehSC = (): boolean => jsonConfiguracoes.UF === 'SC'
