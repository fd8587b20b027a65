// The product's own map, on open tiles. Its library is loaded when the first one shows; without tiles or a route, the
// points are still there.
import type { Map as LeafletMap } from 'leaflet'
import 'leaflet/dist/leaflet.css'
import { onDemand } from '../../../core/on-demand'
import { draw, element, html } from '../../../ui/html'
import { consulta, enderecoDoServico } from '../../customers/geocoding'
import type { Ponto } from '../../customers/records'
import type { Desenho, Duracao } from './places'

interface Routes {
  routes?: { duration: number; geometry: { coordinates: [lng: number, lat: number][] } }[]
}

const mapLibrary = onDemand(() => import('./map-library'))

let map: LeafletMap | undefined

export function fechaOpenStreet(): void {
  map?.remove()
  map = undefined
}

export async function iniciaOpenStreet(
  place: HTMLElement,
  { loja, marcadores, destino }: Desenho,
): Promise<Duracao> {
  const { L } = await mapLibrary()
  fechaOpenStreet()
  draw(place, html`<div></div>`)
  const shown = L.map(place.firstElementChild as HTMLElement, { zoomAnimation: false })
  map = shown
  const tiles = enderecoDoServico('UrlMapa')
  if (tiles) L.tileLayer(tiles, { attribution: '© OpenStreetMap' }).addTo(shown)
  shown.fitBounds(L.latLngBounds([loja, ...marcadores]), { padding: [70, 70], maxZoom: 16 })

  const pin = (ponto: Ponto, look: string, linhas: readonly string[]) =>
    L.marker(ponto, { icon: L.divIcon({ className: `pin ${look}`, iconSize: [18, 18] }), keyboard: false })
      .bindTooltip(element(html`<div>${linhas.map((linha) => html`<p>${linha}</p>`)}</div>`), {
        permanent: true,
        direction: 'top',
        offset: [0, -8],
      })
      .addTo(shown)
  pin(loja, 'venue', loja.linhas)
  for (const marcador of marcadores) pin(marcador, '', marcador.linhas)

  const router = enderecoDoServico('UrlRotas')
  if (!destino || !router) return undefined
  const stops = [loja, ...marcadores].map(({ lat, lng }) => `${lng},${lat}`).join(';')
  const route = (await consulta<Routes>(`${router}/${stops}?overview=full&geometries=geojson`, false))
    ?.routes?.[0]
  if (map !== shown) return undefined
  if (!route) return false
  L.polyline(route.geometry.coordinates.map(([lng, lat]) => ({ lat, lng }))).addTo(shown)
  return `${Math.ceil(route.duration / 60)} min`
}
