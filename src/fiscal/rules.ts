// What the law of the venue's state asks of its screens, and what it calls its documents.
import { jsonConfiguracoes } from '../core/downloaded/settings'
import { documentos } from './kinds'

/** In Santa Catarina prices show only while a payment is being taken. */
export const ehSC = (): boolean => jsonConfiguracoes.UF === 'SC'

/** What a kind of document is called; absent for none. */
export const nomeDoDocumento = (tipoDoc: number): string | undefined =>
  ({
    [documentos.SAT]: jsonConfiguracoes.UF === 'CE' ? 'MFE' : 'SAT',
    [documentos.NFCe]: 'NFCE',
    [documentos.MEI]: 'MEI',
    [documentos.ECF]: 'ECF',
    [documentos.NFe]: 'NFE',
  })[tipoDoc]
