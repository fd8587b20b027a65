// The printers of the TecToy and Sunmi terminals. They know no fiscal documents: whatever comes is a text for them.
import { printerStep, printText, rest } from './printer-steps'
import type { PrintJob } from './printers'

const object = 'TecToySumniD2Mini'

export async function printOnTecToy(
  modeloDispositivo: string,
  { xml }: PrintJob,
  cuts: boolean,
): Promise<void> {
  await printerStep(object, 'Initialize', { modeloDispositivo })
  await rest(50)
  await printText(object, xml)
  if (cuts) await printerStep(object, 'Corte', {})
}
