import { expect, test, vi } from 'vitest'
import { replaceVenueSettings } from '../core/downloaded/settings'
import type { Sangria } from '../core/records/kinds'
import { keep, lists, sent, waitingIn } from '../core/records/store'
import * as upload from '../core/records/upload'
import * as message from '../ui/dialogs/message'
import { registrosCaixa } from './session'

test('a withdrawal that reaches the server while its list is on the way stays', async () => {
  vi.spyOn(upload, 'ReativaSobeVendas').mockReturnValue()
  // This environment has no database: the record is held in memory alone.
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(message, 'chamaMsgDaz').mockReturnValue()
  replaceVenueSettings({ IDParceiro: 1 })
  const sangrias = registrosCaixa.find(({ servico }) => servico === 'RetornaSangriasCaixaAberto')!
  await keep({ jsonSangria: [{ ID: 1, GUID: 'own', Upload: 0 } as Sangria] })
  sangrias.parametros()
  for (const entry of [...waitingIn('jsonSangria')]) sent(entry)
  sangrias.recebe('[{"ID":2,"GUID":"other"}]')
  expect(lists.jsonSangria.map(({ GUID }) => GUID)).toEqual(['other', 'own'])
  sangrias.parametros()
  sangrias.recebe('[]')
  expect(lists.jsonSangria).toEqual([])
})
