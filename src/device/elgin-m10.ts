// The printer of the Elgin M10 family.
import { GavetaFinal } from './print-tags'
import { printerStep, printText, rest } from './printer-steps'
import type { PrintJob } from './printers'

const step = (operation: string, options: object | null) =>
  printerStep('ElginM10Terminal', operation, options)

function printJob({ xml, tipoDoc }: PrintJob): Promise<void> {
  if (!xml.startsWith('<?xml') || tipoDoc === -1) return printText('ElginM10Terminal', xml)
  if (tipoDoc === 1) return step('ImprimeXMLSAT', { dados: xml, param: 0 })
  // The document carries its QR code already: the code that would sign one is only asked for.
  return step('ImprimeXMLNFCe', { dados: xml, indexcsc: 1, csc: 'CSC', param: 0 })
}

export async function printOnElginM10(modeloDispositivo: string, job: PrintJob): Promise<void> {
  await step('AbreConexaoImpressora', {
    tipo: 6,
    modelo: 'M8',
    conexao: '',
    parametro: 0,
    modeloDispositivo,
  })
  await rest(1000)
  await printJob(job)
  await rest(1000)
  if (job.xml !== GavetaFinal(false)) {
    await step('Corte', { avanco: job.avanco })
    await rest(1000)
  }
  // The paper is out, whatever the printer says now; if it can't go on, the next job tells.
  await step('FechaConexaoImpressora', null).catch(console.warn)
}
