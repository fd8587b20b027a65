// The steps in which the maker's plug-in prints.

import { callPlugin, pluginObject } from './plugins'
import { lineEnd } from './print-tags'

/** A step that is never answered has failed, or nothing would print any more. */
const patience = 60000

/** Runs one step on a device family's object. */
export async function printerStep(object: string, operation: string, options: object | null): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const silence = new Promise((_, reject) => {
    timer = setTimeout(() => reject(new Error('A impressora não respondeu')), patience)
  })
  const target = pluginObject('QuelvaraPluginsIntegration', object)
  await Promise.race([callPlugin(target, operation, options), silence]).finally(() => clearTimeout(timer))
}

/** Prints a text, whose tags the plug-in knows. */
export const printText = (object: string, text: string): Promise<void> =>
  printerStep(object, 'ImpressaoTextoKivPrint', { dados: text.replaceAll(lineEnd, '\n'), negrito: true })

/** Time that a device needs between two steps. */
export const rest = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))
