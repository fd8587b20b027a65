// What to look for of that which is typed at the phone. "av. do cafe, 120" is the Avenida do Café, and "sr joao silva" João
// da Silva: such words are written in many ways, or left out.
import { plain } from '../../../src/core/text'

const particles = 'a o e da de do das dos'
const titles =
  'sr sra seu dona dom dr dra doutor doutora prof professor professora pe padre sta santa sto santo s sao cel coronel cap capitao gal general mal marechal eng engenheiro pres presidente ver vereador'
const kinds =
  'r rua av ave avenida al alameda tv trav travessa pc pca praca est estr estrada rod rodovia lgo largo vl vila viela beco'

const loose = new Set(`${particles} ${titles}`.split(' '))
const looseInStreets = new Set([...loose, ...kinds.split(' ')])

const wordsIn = (typed: string): string[] => plain(typed).match(/[\p{L}\d]+/gu) ?? [plain(typed)]

/** The words that a person's name must hold, in any order. */
export function wordsOfName(typed: string): string[] {
  const words = wordsIn(typed)
  const telling = words.filter((word) => !loose.has(word))
  return telling.length ? telling : words
}

/** The same of a street. A number behind its name is the house's; the Rua 7 de Setembro has one before it. */
export function wordsOfStreet(typed: string): string[] {
  const words = wordsIn(typed)
  const telling = words.filter((word) => !looseInStreets.has(word))
  const house = telling.findIndex((word, at) => at > 0 && /^\d/.test(word))
  const name = house < 0 ? telling : telling.slice(0, house)
  return name.length ? name : words
}
