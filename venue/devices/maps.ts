// What the outside services of maps and postal codes would answer, for the demo venue's neighbourhood alone.
import { capitalize, plain } from '../../src/core/text'
import { mappedStreets, type PlacedStreet } from '../demo/streets'
import type { PageFile } from '../server/page'

const nameOf = ({ Tipo, Nome }: PlacedStreet): string => capitalize(`${Tipo} ${Nome}`)

function geocode(text: string): object {
  const [asked = '', ...rest] = plain(text).split(',')
  const name = asked.replace(/\d+/, '').trim()
  const number = /\d+/.exec(text)?.[0]
  const named = mappedStreets().filter((street) => name && plain(nameOf(street)).includes(name))
  const inDistrict = named.filter(({ Bairro }) => rest.join().includes(plain(Bairro)))
  const part = (type: string, long_name: string) => ({ types: [type], long_name, short_name: long_name })
  const results = (inDistrict.length ? inDistrict : named).map((street) => ({
    address_components: [
      ...(number ? [part('street_number', number)] : []),
      part('route', nameOf(street)),
      part('sublocality', capitalize(street.Bairro)),
      part('administrative_area_level_2', capitalize(street.Cidade)),
      part('administrative_area_level_1', street.UF),
    ],
    geometry: { location: street.ponto },
  }))
  return { status: results.length ? 'OK' : 'ZERO_RESULTS', results }
}

const postalCodes = (name: string): object[] =>
  mappedStreets()
    .filter((street) => plain(nameOf(street)) === plain(name))
    .map((street) => ({
      logradouro: nameOf(street),
      cep: street.CEP.replace(/^\d{5}/, '$&-'),
      complemento: '',
      localidade: capitalize(street.Cidade),
      bairro: capitalize(street.Bairro),
      ibge: street.IBGE,
      uf: street.UF,
    }))

/** `/mapas/geocode?address=…` and `/mapas/ws/UF/city/street/json/`. */
export function mapsAnswer({ pathname, searchParams }: URL): PageFile | undefined {
  const [, , service, , , street = ''] = pathname.split('/')
  const answer =
    service === 'geocode'
      ? geocode(searchParams.get('address') ?? '')
      : service === 'ws' && postalCodes(decodeURIComponent(street))
  return answer ? { type: 'application/json', content: Buffer.from(JSON.stringify(answer)) } : undefined
}
