// The serial number that a GetNet terminal tells about itself.
import { callPlugin, pluginObject } from './plugins'

/** The number, or what kept the device from telling it. */
export async function serialNumber(): Promise<string> {
  const terminal = pluginObject('QuelvaraPluginsIntegrationGetNet', 'GetNetSumni')
  try {
    await callPlugin(terminal, 'InitializeSdk')
    const reply = String((await callPlugin(terminal, 'ObterInformacaoTerminal')) ?? '')
    return (reply && JSON.parse(reply).SerialNumber) || 'Erro cap. série terminal'
  } catch (error) {
    return (error instanceof Error && error.message) || 'Erro série terminal'
  }
}
