// The device plug-in's way to the server, for card terminals whose browser may not call it by itself.
import { callPlugin, pluginObject } from './plugins'

let proxied = false

/** Whether the device is a GetNet terminal. Its server calls then go through the plug-in. */
export function ehGetNetSumni(): boolean {
  const found = pluginObject('QuelvaraPluginsIntegrationGetNet', 'GetNetSumni') !== undefined
  if (found) proxied = true
  return found
}

/** Whether the device is a Cielo LIO terminal. Its server calls then go through the plug-in. */
export function ehCieloLioLocal(): boolean {
  const found = pluginObject('QuelvaraPluginsIntegrationCielo', 'CieloLioLocal') !== undefined
  if (found) proxied = true
  return found
}

export const usaProxyPlugin = (): boolean => proxied

const escaped = (text: string): string =>
  text.replaceAll(' ', '%20').replaceAll("'", '%27').replaceAll('"', '%22')

const network = () => pluginObject('QuelvaraPluginsIntegrationUtil', 'QuelvaraNetwork')

/** The text that an address answers. */
export const proxyGet = async (address: string): Promise<string> =>
  String(await callPlugin(network(), 'ProxyHttpGet', { httpUrl: escaped(address) }))

export async function proxyPost(address: string, body: string): Promise<void> {
  await callPlugin(network(), 'ProxyHttpPost', { httpUrl: escaped(address), httpBody: escaped(body) })
}
