// The Stone object, in the plug-in of whichever generation this terminal is.
import { callPlugin, type Operate, pluginObject } from '../../../device/plugins'
import { inTime } from '../../../device/steps'

export interface Transacao {
  /** Four digits; "0000" is an approval. */
  actionCode?: string
  transactionStatus?: string
  authorizationCode?: string
  acquirerTransactionKey?: string
  cardBrand?: string
}

export const stone: Operate = (operation, options) =>
  callPlugin(
    pluginObject('QuelvaraPluginsIntegrationStone', 'StoneSumni') ??
      pluginObject('QuelvaraPluginsIntegrationStoneT8', 'StoneSumni'),
    operation,
    options,
  )

/** All that it does without a customer. */
export const stoneStep = inTime(stone)

/** What the SDK is started with, before every operation. */
export const application = { appName: 'PLAVIO PDV' }

/** The transactions that the SDK keeps, for whoever looks after the terminal. */
export const callButtonStoneSumni_listarTransacoes = async (): Promise<unknown> =>
  JSON.parse(String(await stoneStep('ListarTransacoes')))
