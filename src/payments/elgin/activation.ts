// The TEF plug-in of a card terminal works on one device for each terminal: the one that activated it last.
import { version } from '../../core/build-settings'
import { formataCnpj } from '../../core/documents'
import { jsonConfiguracoes, jsonConfiguracoesTerminal } from '../../core/downloaded/settings'
import { rest } from '../../core/rest'
import { ChamaServicoAjax } from '../../core/server/link'
import { store, stored } from '../../core/storage'
import { operationsOf } from '../../device/plugins'
import { statusCallBack } from '../../device/status-call-back'
import { inTime } from '../../device/steps'
import { kivTef_atualizarLogTela } from '../window'

export const tefElgin = operationsOf('QuelvaraPluginsIntegrationTef', 'TefElgin')
/** All that it does without a customer. */
export const tefElginStep = inTime(tefElgin)

/** What the plug-in needs after each step of its activation, in ms. */
const pauses = { informed: 100, activated: 10_000 }

const deviceUUID = (): string => stored('deviceUUID') ?? ''

export const retornaGravaElginTefTerminalUUID = (): void => {}

/** When this fails, the next operation sends it again. */
function chamaGravaElginTefTerminalUUID(): void {
  ChamaServicoAjax('GravaElginTefTerminalUUID', 'retornaGravaElginTefTerminalUUID', {
    IDTerminal: jsonConfiguracoesTerminal.ID,
    deviceUUID: deviceUUID(),
  })
}

function verificaJaInicializouTefElgin(): boolean {
  const holder = jsonConfiguracoesTerminal.ElginTefTerminalUUID
  if (holder) return holder === deviceUUID()
  const activated = Number(stored('jaInicializouTefElgin')) > 0
  if (activated) chamaGravaElginTefTerminalUUID()
  return activated
}

/** Activates the plug-in on this device, unless it is. */
export async function ativaTefElgin(tipoTef: number): Promise<void> {
  const wasActivated = verificaJaInicializouTefElgin()
  if (!wasActivated) await activate(tipoTef)
  store('jaInicializouTefElgin', 1)
  if (wasActivated) return
  chamaGravaElginTefTerminalUUID()
  kivTef_atualizarLogTela('Aguarde... Iniciando terminal')
  await rest(pauses.activated)
}

async function activate(tipoTef: number): Promise<void> {
  await tefElginStep('InformarDadosAutomacao', {
    nomeAc: 'Quelvara',
    versaoAc: version,
    textoPinPad: 'Plavio Sistemas',
    macPinPad: '',
    acProducao: jsonConfiguracoes.TefProducao ?? 1,
    tipoTef,
  })
  await rest(pauses.informed)
  await tefElginStep('AtivarTerminal', {
    cnpj: formataCnpj(jsonConfiguracoes.CNPJ),
    tipoTef,
    statusChangeCallBack: statusCallBack('ButtonTefElgin_AtivarTerminal_statusChangeCallBack'),
  })
}
