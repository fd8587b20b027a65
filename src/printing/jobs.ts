// Texts for the venue's print places: the server prints them. Like every record, they wait on the device until it has
// them.
import { dateText } from '../core/dates'
import { type Impresso, pulsoDaGaveta } from '../core/records/kinds'
import { configTerminal } from '../core/state'
import { store, stored } from '../core/storage'
import { createUUID, removerAcentos } from '../core/text'

/** What a text is, as the server books it. */
export const tipos = {
  producao: 1,
  comprovantePagamento: 2,
  suprimento: 3,
  sangria: 4,
  fechamentoCaixa: 5,
  boqueta: 6,
  /** Only the server prints it. */
  cupomEntregador: 7,
  calculadora: 8,
  outrosComprovantes: 9,
  assinadas: 10,
  contaMesaCartao: 11,
  ticket1a1: 12,
  gaveta: pulsoDaGaveta,
} as const
export type TipoImpressao = (typeof tipos)[keyof typeof tipos]

/** A text for a print place, to be kept together with whatever it belongs to. */
export function novoImpresso(
  textoImpressao: string,
  IDLocalImpressao: number,
  IDTipoImpressao: TipoImpressao,
): Impresso {
  const ID = String(Number(stored('IDUnicoImpresso')) + 1)
  store('IDUnicoImpresso', ID)
  return {
    ID,
    GUID: createUUID(),
    Data: dateText(new Date()),
    IDLocalImpressao,
    // The printers have only plain letters.
    Texto: removerAcentos(textoImpressao),
    Terminal: configTerminal(),
    Upload: 0,
    telaVenda: stored('telaVenda') ?? '',
    IDTipoImpressao,
  }
}
