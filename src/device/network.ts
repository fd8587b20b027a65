// The device plug-in's way to the server, for card terminals whose browser may not call it by itself.
import { callPlugin, pluginObject } from './plugins'

export const ehGetNetSumni = (): boolean =>
  pluginObject('QuelvaraPluginsIntegrationGetNet', 'GetNetSumni') !== undefined
export const ehCieloLioLocal = (): boolean =>
  pluginObject('QuelvaraPluginsIntegrationCielo', 'CieloLioLocal') !== undefined

/** Whether the server calls of this device go through the plug-in. */
export const usaProxyPlugin = (): boolean => ehGetNetSumni() || ehCieloLioLocal()

const escaped = (text: string): string =>
  text.replaceAll(' ', '%20').replaceAll("'", '%27').replaceAll('"', '%22')

const network = () => pluginObject('QuelvaraPluginsIntegrationUtil', 'QuelvaraNetwork')

/** The text that an address answers. */
export const proxyGet = async (address: string): Promise<string> =>
  String(await callPlugin(network(), 'ProxyHttpGet', { httpUrl: escaped(address) }))

export async function proxyPost(address: string, body: string): Promise<void> {
  await callPlugin(network(), 'ProxyHttpPost', { httpUrl: escaped(address), httpBody: escaped(body) })
}
