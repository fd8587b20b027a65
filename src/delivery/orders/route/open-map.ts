// The product's own map, on open tiles. Its library is loaded when the first one shows; without tiles or a route, the
// points are still there.
import type { Map as LeafletMap } from 'leaflet'
import 'leaflet/dist/leaflet.css'
import { onDemand } from '../../../core/on-demand'
import { draw, element, html } from '../../../ui/html'
import { consulta, enderecoDoServico } from '../../customers/geocoding'
import type { Ponto } from '../../customers/records'
import type { Desenho, Duracao, Marcador } from './places'

interface Routes {
  routes?: { duration: number; geometry: { coordinates: [lng: number, lat: number][] } }[]
}

const mapLibrary = onDemand(() => import('./map-library'))

let map: LeafletMap | undefined

export function fechaOpenStreet(): void {
  map?.remove()
  map = undefined
}

/** The orders of one address have one place, and one label. */
function porLugar(marcadores: readonly Marcador[]): [Marcador, ...Marcador[]][] {
  const places = new Map<string, [Marcador, ...Marcador[]]>()
  for (const marcador of marcadores) {
    const key = `${marcador.lat} ${marcador.lng}`
    const place = places.get(key)
    if (place) place.push(marcador)
    else places.set(key, [marcador])
  }
  return [...places.values()]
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
  const showAll = () =>
    shown.fitBounds(L.latLngBounds([loja, ...marcadores]), { padding: [70, 70], maxZoom: 16 })
  showAll()
  // The window has another size, or the tablet was turned.
  shown.on('resize', showAll)

  const text = (linhas: readonly string[]) =>
    element(html`<div>${linhas.map((linha) => html`<p>${linha}</p>`)}</div>`)
  const pin = (ponto: Ponto, look: string, label: readonly string[], direction: 'top' | 'bottom' = 'top') =>
    L.marker(ponto, { icon: L.divIcon({ className: `pin ${look}`, iconSize: [18, 18] }), keyboard: false })
      .bindTooltip(text(label), {
        permanent: true,
        interactive: true,
        direction,
        offset: [0, direction === 'top' ? -8 : 8],
      })
      .addTo(shown)
  const places = porLugar(marcadores)
  const isAlone = places.length === 1
  // The labels of the venue and of a single order point away from each other: a low map shows both close together.
  const isSouth = isAlone && places[0]![0].lat < loja.lat
  // Orders in the neighbourhood keep their labels clear of it.
  pin(loja, 'venue', isAlone ? loja.linhas : ['Loja'], isSouth ? 'top' : 'bottom')
  for (const [first, ...others] of places) {
    const all = [first, ...others].flatMap(({ linhas }) => linhas)
    const numbers = [first, ...others].map(({ numero }) => numero).join(' ')
    // Side by side only the numbers have room. A touch on one tells the rest.
    if (isAlone) pin(first, '', all, isSouth ? 'bottom' : 'top')
    else pin(first, '', [numbers]).bindPopup(text(all), { closeButton: false })
  }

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
