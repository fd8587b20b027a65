// The steps in which the maker's plug-in prints.
import { messageText, Toast } from '../ui/toast'
import type { Operate } from './plugins'
import { lineEnd } from './print-tags'
import { inTime } from './steps'

/** Runs one step on a device family's object. */
export const printerStep = (operate: Operate, operation: string, options: object | null): Promise<unknown> =>
  inTime(operate, 'A impressora não respondeu')(operation, options)

/** Prints a text, whose tags the plug-in knows. */
export const printText = (operate: Operate, text: string, more: object = {}): Promise<unknown> =>
  printerStep(operate, 'ImpressaoTextoKivPrint', {
    dados: text.replaceAll(lineEnd, '\n'),
    negrito: true,
    ...more,
  })

/**
 * Brings the paper out: cuts or feeds it. The text is on it, so a failure here is told and ends the job all the same, or
 * the same receipt would print until the roll is empty.
 */
export const bringOut = (operate: Operate, operation: string, options: object): Promise<unknown> =>
  printerStep(operate, operation, options).catch((error) =>
    Toast(`Impresso, mas o papel não saiu: ${messageText(error)}`),
  )

/** A failure for which a printer has words of its own. Its job is tried again sooner than after any other. */
export class ToldFailure extends Error {}

export const sayingOnFailure =
  (text: string) =>
  (cause: unknown): never => {
    throw new ToldFailure(text, { cause })
  }
