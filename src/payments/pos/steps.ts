// Small steps that several families of card terminals share.
import type { Operate } from '../../device/plugins'
import { printText } from '../../device/printer-steps'
import type { PrintJob } from '../../device/printers'
import { inTime } from '../../device/steps'
import { Toast } from '../../ui/toast'
import type { Estorno } from '../integrations'
import { semQuebras } from '../result'
import { geraImpressoTef } from '../slips'

/** Tells one sale from the next at the device. */
export const gerarNumeroAleatorio = (): number => Math.floor(Math.random() * 10000)

export const semEspacos = (brand: string | undefined): string | undefined => brand?.replace(/\s/g, '')

/** A result as the server can store it: without line feeds, and with these slips left blank. */
export const withoutSlips =
  (...fields: readonly string[]) =>
  <Resultado extends object>(resultado: Resultado): Resultado =>
    semQuebras({
      ...resultado,
      ...Object.fromEntries(fields.filter((field) => field in resultado).map((field) => [field, ''])),
    })

export const withoutElginSlips = withoutSlips(
  'comprovanteDiferenciadoLoja',
  'comprovanteDiferenciadoPortador',
  'comprovanteGraficoLojista',
  'comprovanteGraficoPortador',
)

/** A device that is started before its first sale or print, and again after a sale has failed on it. */
export function startedOnce(operate: Operate, start: () => string) {
  let started = false
  async function ready(): Promise<void> {
    if (!started) await inTime(operate)(start(), {})
    started = true
  }
  return {
    async sell(operation: string, options: object): Promise<unknown> {
      try {
        await ready()
        return await operate(operation, options)
      } catch (error) {
        started = false
        throw error
      }
    },
    async print({ xml }: PrintJob): Promise<void> {
      await ready()
      await printText(operate, xml)
    },
  }
}

/** Printers without a cutter: the last line has to come out beyond the edge at which the paper is torn. */
export const withRoomToTear = ({ xml }: PrintJob): string => `${xml}\n\n\n`

/** Prints these slips of a recorded payment again, and then those of its reversal. */
export const reprintOf =
  <Field extends string>(...fields: readonly Field[]) =>
  ({ resultado, cancelamento }: Estorno<Partial<Record<Field, string>>>): void => {
    for (const record of [resultado, cancelamento])
      for (const field of fields) geraImpressoTef(record?.[field])
    Toast('Reimpressão enviada com sucesso!')
  }
