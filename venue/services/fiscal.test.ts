// @vitest-environment node
import { afterAll, expect, test } from 'vitest'
import { documentos } from '../../src/fiscal/kinds'
import { fiscalDocuments } from '../books/documents'
import { sales } from '../books/sales'
import { startPeer } from '../server/peer'

const { ask, venue } = await startPeer()
afterAll(() => venue.stop())

const sell = async (
  GUID: string,
  tipoDoc: number = documentos.NFCe,
): Promise<{ msg: string; Comprovante: string }> =>
  JSON.parse(
    await ask('retornaNumeroPedido', {
      ...{ GUID, tipoDoc, IDTerminal: 1, Mesa: -1 },
      JsonProdutosVendidos: [{ IDProduto: 1, Qtde: 2, Preco: 5 }],
      jsonPagamentosSelecionados: [{ Nome: 'Dinheiro', Tipo: 1, Valor: 10, ValorMaior: 0 }],
    }),
  )
const numberOf = (GUID: string) => venue.records.get(fiscalDocuments, GUID)?.Numero
const adjust = (Numero: number) => ask('AjustaNumeroNFCe', { IDTerminal: 1, Numero })

test('a sale has one document, and no number is given twice', async () => {
  const first = await sell('a')
  expect(await sell('a')).toEqual(first)
  await ask('ReimprimirDocFiscal', { GUIDPedido: 'a' })
  await sell('sat', documentos.SAT)
  await sell('b')
  expect(['a', 'sat', 'b'].map(numberOf)).toEqual([1, 1, 2])

  expect(await adjust(1)).toBe('ERRO: O número não pode ser menor que 2')
  await adjust(40)
  await sell('c')
  expect(numberOf('c')).toBe(41)
})

test('an NF-e without its recipient is no sale', async () => {
  expect((await sell('nfe', documentos.NFe)).msg).toMatch(/endereço do destinatário/)
  expect(venue.records.get(sales, 'nfe')).toBeUndefined()
})
