// A restaurant in Santa Catarina, whose state has fiscal rules of its own.
import type { DemoVenue } from './kind'

export const santaCatarina: DemoVenue = {
  title: 'restaurante em Santa Catarina',
  settings: { Nome: 'Rancho da Ilha', UF: 'SC', Cidade: 'Florianópolis' },
}
