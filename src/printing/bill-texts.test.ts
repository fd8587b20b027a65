import { expect, test, vi } from 'vitest'
import { textoServicoConta, timeDiff } from './bill-texts'

const records = vi.hoisted(() => ({ jsonProdutos: [{ IDExterno: 1, Nome: 'CAFÉ' }] }))
vi.mock('../core/downloaded/records', () => records)

test('the menu names the service charge', () => {
  expect(textoServicoConta()).toBe('Servico')
  records.jsonProdutos = [...records.jsonProdutos, { IDExterno: 999, Nome: 'TAXA DE SERVIÇO' }]
  expect(textoServicoConta()).toBe('Taxa de Serviço')
})

test('a stay is as long whichever moment is named first', () => {
  const [start, end] = ['2024-05-01T20:00:00', '2024-05-01T21:30:00']
  expect(timeDiff(start, end)).toMatchObject({ minutes: 90, hours: 1.5 })
  expect(timeDiff(end, start)).toEqual(timeDiff(start, end))
})
