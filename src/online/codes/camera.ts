// Reading a code with the camera.

import { guard } from '../../core/calls'
import { ehComanda } from '../../core/downloaded/terminal-kind'
import { hasCodeReader, readCode, turnScreen } from '../../device/code-reader'
import { ehIOS } from '../../device/shell'
import { Toast } from '../../ui/toast'

/** Opens the reader, and hands on what it has read. Giving up is no failure. */
export async function chamaCameraleFinal(lido: (texto: string) => unknown): Promise<void> {
  if (!hasCodeReader()) {
    Toast('Função disponível apenas no app')
    return
  }
  const prompt = ehIOS() ? 'Aponte para o QRCode da loja' : 'Aponte para o QRCode'
  const texto = await readCode(prompt).catch(erroBarrasMesaCartao)
  // The reader may have turned the screen; what was read counts though it can't be turned back.
  guard(() => turnScreen(ehComanda() ? 'portrait' : 'landscape'))
  if (texto !== undefined) await lido(texto)
}

function erroBarrasMesaCartao(error: unknown): undefined {
  console.warn(error)
  Toast('Erro ao ler código de barras')
}
