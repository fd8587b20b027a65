// The outside service that finds addresses and routes, for venues that have a key to it. The others work with the
// product's own map.

import { jsonConfiguracoes } from '../../core/downloaded/settings'
import { ehPOS } from '../../device/models'

let loaded = false

/** Loads the service, once. Card terminals show no maps. */
export function iniciarGoogleAPI(key: string): void {
  if (loaded || ehPOS()) return
  loaded = true
  const { VersaoGoogleApi } = jsonConfiguracoes
  const parameters = new URLSearchParams({ key, ...(VersaoGoogleApi && { v: VersaoGoogleApi }) })
  const script = document.createElement('script')
  script.async = true
  script.src = `https://maps.googleapis.com/maps/api/js?${parameters}`
  document.head.append(script)
}
