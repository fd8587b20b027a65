// The terminals that only print.
import type { Device, Model, Operation } from '../page/device'
import { printerOf } from '../page/printer'

/** Offers objects whose printer has to be opened before it prints. */
function offerPrinters(device: Device, ...objects: string[]): void {
  const print = printerOf(device)
  let isOpen = false
  const open = () => {
    isOpen = true
  }
  const printing =
    (heading = ''): Operation =>
    ({ dados }) => {
      if (!isOpen) throw new Error('Impressora fechada')
      print(heading + dados)
    }
  for (const object of objects)
    device.offer('QuelvaraPluginsIntegration', object, {
      AbreConexaoImpressora: open,
      Initialize: open,
      ImpressaoTextoKivPrint: printing(),
      ImprimeXMLSAT: printing('SAT\n'),
      ImprimeXMLNFCe: printing('NFC-e\n'),
      Corte() {},
      FechaConexaoImpressora() {
        isOpen = false
      },
    })
}

export default [
  {
    id: 'elgin',
    name: 'Elgin M10 e TecToy',
    printer: 'Elgin M10',
    large: true,
    equip: (device) => offerPrinters(device, 'ElginM10Terminal', 'TecToySumniD2Mini'),
  },
  {
    id: 'postech',
    name: 'POSTech',
    printer: 'POSTech',
    large: true,
    // By its own object alone a POSTech is no terminal, and the set-up would offer no printer.
    equip: (device) => offerPrinters(device, 'POStech', 'TecToySumniD2Mini'),
  },
] satisfies Model[]
