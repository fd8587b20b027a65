// How the consumer gets an NFC-e or an NF-e: on paper, by e-mail, or not at all.

import { GivenUp } from '../core/calls'
import { pergunta } from '../ui/dialogs/message'
import { danfe, documentos } from './kinds'
import { nfceOffLine } from './nfce-status'

const answers = { Impresso: danfe.impresso, Nenhum: danfe.nenhum, Email: danfe.email } as const

export async function perguntaTipoDocNFCeFinal(tipoDoc: number): Promise<number> {
  // Without a connection nothing can be sent.
  if (tipoDoc !== documentos.NFe && nfceOffLine()) return danfe.impresso
  const name = tipoDoc === documentos.NFe ? 'NFE' : 'NFCe'
  // "Nenhum" goes on without a paper, and "Sair" doesn't go on: they don't stand side by side.
  const resposta = await pergunta(`Danfe ${name} por?`, 'Impresso,Nenhum,Email,Sair', name)
  if (resposta === 'Sair') throw new GivenUp()
  return answers[resposta]
}
