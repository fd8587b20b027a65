// The card terminals and printers that this system knows, and which of them this device is.
import { ehCieloLioLocal, ehGetNetSumni } from './network'
import { pluginObject } from './plugins'

const present =
  (plugin: string, object: string): (() => boolean) =>
  () =>
    pluginObject(plugin, object) !== undefined

const ehTecToySumniD2Mini = present('QuelvaraPluginsIntegration', 'TecToySumniD2Mini')
/** The Elgin M10 answers through the same object. */
export const ehElginM10Terminal = ehTecToySumniD2Mini
const ehRedeGPos700 = present('QuelvaraPluginsIntegration', 'RedeGPos700')
const ehElginSmartPay = present('QuelvaraPluginsIntegration', 'ElginSmartPay')
const ehSafraPayIngenico = present('QuelvaraPluginsIntegration', 'SafraPayIngenico')
const ehPOSTech = present('QuelvaraPluginsIntegration', 'POStech')
export const ehPagSeguroPax = present('QuelvaraPluginsIntegrationPagSeguro', 'PagSeguroPax')
export const ehRedeL400 = present('QuelvaraPluginsIntegrationRede', 'RedeL400')
const ehVeroPOS = present('QuelvaraPluginsIntegrationVero', 'VeroPOS')
export const ehFiservPOS = present('QuelvaraPluginsIntegrationFiserv', 'FiservPOS')
const ehMaquinonaIfood = present('QuelvaraPluginsIntegrationIfood', 'IfoodPOS')
const ehBanesePOS = present('QuelvaraPluginsIntegrationBanese', 'BanesePOS')

const stone = present('QuelvaraPluginsIntegrationStone', 'StoneSumni')
const stoneT8 = present('QuelvaraPluginsIntegrationStoneT8', 'StoneSumni')
/** A Stone terminal of either generation. */
export const ehStoneSumni = (): boolean => stone() || stoneT8()

/** The card terminals in the order in which a device is asked for them, with their family as the server knows it. */
const terminals: readonly [test: () => boolean, POSPlugin: number][] = [
  [ehElginM10Terminal, 1],
  [ehCieloLioLocal, 7],
  [ehRedeGPos700, 1],
  [ehElginSmartPay, 1],
  [ehStoneSumni, 3],
  [ehSafraPayIngenico, 1],
  [ehPagSeguroPax, 2],
  [ehRedeL400, 5],
  [ehGetNetSumni, 4],
  [ehVeroPOS, 6],
  [ehFiservPOS, 9],
  [ehMaquinonaIfood, 10],
  [ehBanesePOS, 11],
]

/** The family of the card terminal that this device is; 0 when it is none. */
export const terminalFamily = (): number => terminals.find(([test]) => test())?.[1] ?? 0

/** Whether this device is a card terminal. */
export const ehPOS = (): boolean => terminalFamily() !== 0

interface Modelo {
  /** Also its position in the catalogue. */
  ID: number
  Nome: string
  /** The family, as the server knows it; 1 is a model without one of its own. */
  POSPlugin: number
}

const never = (): boolean => false
const catalogue: readonly [Nome: string, POSPlugin: number, offered: () => boolean][] = [
  ['Nenhuma', 0, () => true],
  ['Elgin M10', 1, ehElginM10Terminal],
  ['Cielo', 7, ehCieloLioLocal],
  ['Rede GPOS700', 1, ehRedeGPos700],
  ['ELGIN SMARTPAY', 1, ehElginSmartPay],
  ['STONE SUMNI', 3, ehStoneSumni],
  ['Safra Pay', 1, ehSafraPayIngenico],
  ['Pag Seguro Pax', 2, ehPagSeguroPax],
  ['TecToy D2 Mini', 1, ehTecToySumniD2Mini],
  ['TecToy T2 MINI', 1, ehTecToySumniD2Mini],
  ['TecToy D2S', 1, ehTecToySumniD2Mini],
  ['TecToy V2', 1, ehTecToySumniD2Mini],
  ['TecToy V2 PRO', 1, ehTecToySumniD2Mini],
  ['TecToy K2', 1, ehTecToySumniD2Mini],
  ['TecToy K2 MINI', 1, ehTecToySumniD2Mini],
  ['TecToy T2S', 1, ehTecToySumniD2Mini],
  ['Rede L400', 5, ehRedeL400],
  ['GetNet', 4, ehGetNetSumni],
  ['Vero', 6, ehVeroPOS],
  ['Gertec SK210', 1, never],
  ['Pin Pad POS', 1, never],
  ['Elgin POSGO Max Duo', 1, ehElginM10Terminal],
  ['Elgin Kiosk Multi', 1, ehElginM10Terminal],
  ['Tectoy K10', 1, ehTecToySumniD2Mini],
  ['Tectoy K10 MINI', 1, ehTecToySumniD2Mini],
  ['Tectoy P3 MIX', 1, ehTecToySumniD2Mini],
  ['Fiserv', 9, ehFiservPOS],
  ['POSTech', 1, ehPOSTech],
  ['Maquinona Ifood', 10, ehMaquinonaIfood],
  ['Banese L300', 11, ehBanesePOS],
]

/** Every model, each at the position of its `ID`, which is what `configImpressoraLocal` keeps. */
export const jsonConfigImpressora: readonly Modelo[] = catalogue.map(([Nome, POSPlugin], ID) => ({
  ID,
  Nome,
  POSPlugin,
}))

/** The models that this device can be. */
export const offeredModels = (): Modelo[] => jsonConfigImpressora.filter(({ ID }) => catalogue[ID]![2]())
