// The note of an item for those who make it: entries between commas, each of which may begin with "with" or "without".
import { jsonSubgrupos, type Produto } from '../../core/downloaded/records'
import { removerAcentos } from '../../core/text'

export type Marca = 'C/' | 'S/'

const afterComma = (obs: string): string =>
  obs.trim() && !obs.trim().endsWith(',') ? `${obs.trimEnd()}, ` : obs

/** A note that goes on with "with" or "without". */
export const comMarca = (obs: string, marca: Marca): string => `${afterComma(obs)}${marca} `

/** A note with one more entry, which completes a mark that waits for it. */
export const comEntrada = (obs: string, entrada: string): string =>
  `${/[CS]\/$/.test(obs.trim()) ? obs : afterComma(obs)}${entrada}, `

/** A note as it is kept and printed. */
export const obsPronta = (obs: string): string => removerAcentos(obs.trim().replace(/,$/, ''))

/** The ready-made notes of a product's subgroup, by name. */
export function carregaJsonObservacoes(product: Produto | undefined): string[] {
  const written = jsonSubgrupos.find(({ ID }) => ID === product?.IDSubgrupo)?.Observacoes ?? ''
  return written
    .split(';')
    .filter((entry) => entry.trim())
    .sort((a, b) => a.trim().localeCompare(b.trim(), 'pt-BR'))
}
