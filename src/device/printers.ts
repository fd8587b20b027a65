// The printers built into terminals, by their model in the catalogue. A card terminal's comes with its
// acquirer's `integration`; those of devices that only print are named here.
import { Registry } from '../core/registry'
import { chamaIniciaImpressaoElginM10 } from './elgin-printers'
import { chamaIniciaImpressaoD2Mini, chamaIniciaImpressaoPOSTech } from './tectoy'

export interface PrintJob {
  /** A text for printers, or the XML of a fiscal document. */
  xml: string
  /** The lines fed before the cut. */
  avanco: number
  /** −1 a text, 1 a SAT document, 2 an NFC-e. */
  tipoDoc: -1 | 1 | 2
}

export interface Printer {
  /** Ends when the paper is out and the printer free again; fails when the job has to be printed again. */
  print: (job: PrintJob) => Promise<unknown>
  /** How long the printer rests before the next job, where it has to. */
  rest?: () => number
}

const tecToys: Record<number, string> = {
  8: 'D2_MINI',
  9: 'T2_MINI',
  10: 'D2S',
  11: 'V2',
  12: 'V2_PRO',
  13: 'K2',
  14: 'K2_MINI',
  15: 'T2S',
  23: 'K10',
  24: 'K10_MINI',
  25: 'P3_MIX',
}
/** People tear the paper off these. */
const withoutCut = [14, 24, 25]
/** All other models of the Elgin family are driven as the M10. */
const elgins: Record<number, string> = { 21: 'POSGO', 22: 'MK' }
const posTech = 27

const declared = new Registry<number, Printer>('printers')

/** Declares the printer of some models, at the top level of a module. */
export function printerFor(models: readonly number[], printer: Printer): void {
  for (const model of models) declared.set(model, printer)
}

/** Whether a cash drawer can be attached to the printer. */
export const hasDrawer = (model: number): boolean => model === 1 || model === 8

export function printerOf(model: number): Printer {
  const printer = declared.get(model)
  if (printer) return printer
  if (model === posTech) return { print: chamaIniciaImpressaoPOSTech, rest: () => 1000 }
  const tecToy = tecToys[model]
  if (!tecToy) return { print: (job) => chamaIniciaImpressaoElginM10(elgins[model] ?? 'M10', job) }
  return {
    print: (job) => chamaIniciaImpressaoD2Mini(tecToy, job, !withoutCut.includes(model)),
    rest: () => 1000,
  }
}
