// The steps that a Stone terminal reports while it charges: a name, and after a bar what belongs to it.
import { guard } from '../../../core/calls'
import { ehPinPadPOS } from '../../../core/downloaded/terminal-kind'
import { chamaListaModal } from '../../../ui/dialogs/list-dialog'
import { listKind } from '../../../ui/dialogs/list-kinds'
import { strPOS } from '../pinpad/status'
import {
  atualizaStatusPagSeguroPadrao,
  exibeQRPixStone,
  isOperating,
  MenufechaValorPOSFinal,
  statusColours,
} from '../window'
import { stone } from './stone-device'

/** The pinpad's own screen says some of them with an exclamation mark. */
const steps: Record<string, readonly [text: string, colour: keyof typeof statusColours, mark?: '!']> = {
  TRANSACTION_WAITING_CARD: ['Aguardando cartão', 'waiting'],
  TRANSACTION_WAITING_PASSWORD: ['Aguardando a senha', 'waiting'],
  TRANSACTION_REMOVE_CARD: ['Remova o cartão', 'well', '!'],
  TRANSACTION_CARD_REMOVED: ['Cartão removido', 'well', '!'],
  TRANSACTION_SENDING: ['Processando', 'working'],
  APPROVED: ['Aprovado', 'well'],
  TECHNICAL_ERROR: ['Stone reportou erro técnico', 'failed', '!'],
  REVERSING_TRANSACTION_WITH_ERROR: ['Revertendo transação com erro', 'failed', '!'],
  TRANSACTION_TYPE_SELECTION: ['Selecione o tipo da transação', 'waiting'],
  TRANSACTION_WAITING_QRCODE_SCAN: ['Aguardando leitura do QR Code', 'waiting'],
}

/** The sale's own reply follows these, and says more to the cash register. */
const errors = [
  'UNKNOWN',
  'DECLINED',
  'DECLINED_BY_CARD',
  'REJECTED',
  'WITH_ERROR',
  'REVERSED',
  'PENDING_REVERSAL',
]

export function callButtonStoneSumni_iniciarTransacao_statusChangeCallBack(status: string): void {
  const [name = '', ...fields] = status.split('|')
  if (!isOperating() || (ehPinPadPOS() && errors.includes(name))) return
  const [text, colour, mark = ''] = steps[name] ?? [`Erro: ${status}`, 'failed']
  strPOS(text + mark)
  atualizaStatusPagSeguroPadrao(text, statusColours[colour])
  if (name === 'TRANSACTION_WAITING_QRCODE_SCAN') exibeQRPixStone(fields[0] ?? '')
  else if (name === 'TRANSACTION_TYPE_SELECTION') {
    JStatusStoneSumni = fields.map((Nome, ID) => ({ ID, Nome }))
    chamaListaModal('respondePerguntaTiposTransacaoStone', 'Tipo Transação')
  }
}

/** What a card of several benefits can pay with. */
let JStatusStoneSumni: { ID: number; Nome: string }[] = []

listKind('respondePerguntaTiposTransacaoStone', {
  rows: () => JStatusStoneSumni,
  // The device waits for a choice: the only other way out is to give the sale up.
  mayClose(by) {
    if (by === 'button') guard(MenufechaValorPOSFinal)
    return false
  },
})

export function respondePerguntaTiposTransacaoStone(linha: number): void {
  stone('DefinirTipoMultibeneficios', { tipo: String(linha) }).catch(console.warn)
}
