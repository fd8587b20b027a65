// A scale that is paired with the device: choosing it, and asking it for its weight. The server decodes its answer.

import { rest } from '../../core/rest'
import { type Call, ChamaServicoAjax } from '../../core/server/link'
import { restored, store } from '../../core/storage'
import { ehNumerico } from '../../core/text'
import { pesoEmQuilos } from '../../core/typed'
import {
  type AparelhoBluetooth,
  askSerial,
  clearSerial,
  connectSerial,
  pairedDevices,
} from '../../device/bluetooth'
import { chamaListaModal } from '../../ui/dialogs/list-dialog'
import { listKind } from '../../ui/dialogs/list-kinds'
import { chamaMsgDaz } from '../../ui/dialogs/message'
import { html } from '../../ui/html'
import { messageText, Toast } from '../../ui/toast'
import { selecionaBalancaFinal } from './choice'
import { emModoBalanca, esperaOutroCartao } from './mode'
import { type Pesagem, retornapegarPesoBalanca, serverScaleTime } from './reading'
import { esperaAparelho } from './wait'

const deviceTime = 10_000
/** What asks a scale for its weight. */
const ENQ = '\x05'
const beforeFirstAsk = 100
const betweenAsks = 500
/** After so many readings in a row without an answer, the line is opened anew. */
const mostSilences = 5

let jsonListBluetooth: AparelhoBluetooth[] = []
/** The scale whose device is being chosen, by its position. */
let itBalcanaBluetooth = -1
let balancaBluetoothConectada = false
let tentativasComErro = 0

function tell(texto: string): void {
  if (emModoBalanca()) {
    esperaOutroCartao()
    Toast(texto)
  } else chamaMsgDaz('', texto, 'OK', 'Balança')
}

/** A line that has failed is of no more use. */
function connectFailure(error: unknown): void {
  balancaBluetoothConectada = false
  tell(`FALHA: ${messageText(error)}`)
}

listKind('SelecionaBalancaBluetooth', {
  rows: () => jsonListBluetooth,
  text: ({ name }) => name,
  row: ({ name, address }) => html`${name}<small>${address}</small>`,
})

export async function listarBalancasBluetooth(it: number): Promise<void> {
  itBalcanaBluetooth = it
  try {
    jsonListBluetooth = (await esperaAparelho(pairedDevices(), deviceTime)) ?? []
    if (jsonListBluetooth.length) chamaListaModal('SelecionaBalancaBluetooth', 'Bluetooth')
    else tell('Nenhum aparelho pareado')
  } catch (error) {
    connectFailure(error)
  }
}

export function SelecionaBalancaBluetooth(it: number): void {
  store('jsonBalancaBluetooth', JSON.stringify(jsonListBluetooth[it]))
  balancaBluetoothConectada = false
  selecionaBalancaFinal(itBalcanaBluetooth)
}

/** Asks up to three times: what the first one finds may have been on the line since the last plate. */
async function iniciaEnvioRequisicao(): Promise<string> {
  if (!balancaBluetoothConectada) {
    await connectSerial(restored<AparelhoBluetooth>('jsonBalancaBluetooth').address)
    balancaBluetoothConectada = true
  }
  const askAfter = async (time: number) => {
    await rest(time)
    return (await askSerial(ENQ)).trim()
  }
  await askAfter(beforeFirstAsk)
  return (await askAfter(betweenAsks)) || askAfter(betweenAsks)
}

export async function pegaPesoBluetooth(ID: number, pesagem: Pesagem): Promise<void> {
  try {
    retornoLeitura((await esperaAparelho(iniciaEnvioRequisicao(), deviceTime)) ?? '', ID, pesagem)
  } catch (error) {
    connectFailure(error)
  }
}

function retornoLeitura(ValorBluetooth: string, ID: number, pesagem: Pesagem): void {
  tentativasComErro = ValorBluetooth ? 0 : (tentativasComErro + 1) % mostSilences
  if (ValorBluetooth) {
    ChamaServicoAjax(
      'pegaPesoBalancaBluetooth',
      'retornachamaWsPesoBluetooth',
      { ID, ValorBluetooth },
      { context: pesagem, time: serverScaleTime },
    )
    clearSerial().catch(console.warn)
  } else {
    if (!tentativasComErro) balancaBluetoothConectada = false
    tell('Erro ao pegar peso na balanca')
  }
}

export function retornachamaWsPesoBluetooth(texto: string, { context }: Call<Pesagem>): void {
  if (!texto.trim()) tell('Erro ao decifrar peso da balança!')
  else if (!ehNumerico(texto.replace(/[.,]/g, ''))) tell(`Erro ao decifrar peso da balança: (${texto})`)
  else if (!(pesoEmQuilos(texto) > 0)) tell(`Peso inválido: (${texto})`)
  else retornapegarPesoBalanca(texto, context)
}
