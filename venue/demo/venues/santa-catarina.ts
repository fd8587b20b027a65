// A restaurant in Santa Catarina, whose state has fiscal rules of its own. Between them its two registers issue every
// kind of document.
import { saveStreet } from '../../books/delivery/streets'
import type { DemoVenue } from './kind'

const NomeFantasia = 'RANCHO DA ILHA'
const DDD = '48'

/** Streets for the address of an NF-e. */
const streets = [
  ['RUA', 'DAS RENDEIRAS', 'LAGOA', '88062400'],
  ['AVENIDA', 'DOS PESCADORES', 'CENTRO', '88010400'],
] as const

export const santaCatarina: DemoVenue = {
  title: 'restaurante em Santa Catarina, com documentos e menu fiscal',
  settings: {
    Nome: 'Rancho da Ilha',
    UF: 'SC',
    Cidade: 'Florianópolis',
    TipoDanfeNFCe: 2,
    PedirCPFAvancado: 1,
    ImprimirCupomBalcaoBNF: 2,
    ImprimirCupomMesaBNF: 2,
    ImprimirCupomCartaoBNF: 2,
  },
  terminals: {
    1: { NomeFantasia, DDD, NFCE: 1, NFE: 1, ECF: 1 },
    2: { NomeFantasia, DDD, NFCE: 1, SAT: 1, BNF: 1, serieNFCE: '2' },
  },
  prepare(venue) {
    const city = { Cidade: 'FLORIANÓPOLIS', UF: 'SC', IBGE: '4205407' }
    for (const [Tipo, Nome, Bairro, CEP] of streets)
      saveStreet(venue, {
        ID: 0,
        GUID: `rua-${CEP}`,
        Tipo,
        Nome,
        Complemento: '',
        Bairro,
        CEP,
        ...city,
        Taxa: 5,
      })
  },
}
