// The service through which guests order is switched by hand, or follows the venue's opening hours.

import { rights } from '../core/downloaded/rights'
import { type Call, ChamaServicoAjax } from '../core/server/link'
import { flag, number, type Read, readAll, shape } from '../core/shape'
import { authorised, indiceUsuarioLogado } from '../terminal/operators'
import { chamaMsgDaz } from '../ui/dialogs/message'
import { Toast } from '../ui/toast'

const ZavimoConfiguracao = shape({
  /** 0 is off. */
  Servico: number,
  UsarTabelaHorarioFuncionamento: flag,
})
type ZavimoConfiguracao = Read<typeof ZavimoConfiguracao>

const switches = {
  service: {
    servico: 'ConfiguraServicoZavimo',
    name: 'Serviço',
    isOn: ({ Servico }: ZavimoConfiguracao) => Number(Servico) !== 0,
    unknown: 'Erro ao verificar servico do Pedido Online',
    failed: 'Erro ao configurar serviço Pedido Online!',
  },
  hours: {
    servico: 'ConfiguraControleHorarioZavimo',
    name: 'Controle por horário',
    isOn: ({ UsarTabelaHorarioFuncionamento }: ZavimoConfiguracao) => Boolean(UsarTabelaHorarioFuncionamento),
    unknown: 'Erro ao verificar servico do Zavimo',
    failed: 'Erro ao configurar serviço Zavimo!',
  },
} as const
type Switch = keyof typeof switches

interface Change {
  which: Switch
  ValueServicoZavimo: '0' | '1'
}

/** What the question on the screen asks about. */
let change: Change

export const ChamaHorarioAtendimentoZavimo = (): void => chamaWsHorarioAtendimentoZavimo('service')
export const ChamaControleHorarioAtendimentoZavimo = (): void => chamaWsHorarioAtendimentoZavimo('hours')

function chamaWsHorarioAtendimentoZavimo(which: Switch): void {
  ChamaServicoAjax(
    'VerificaServicoZavimoPDV',
    'retornachamaWsHorarioAtendimentoZavimo',
    {},
    { context: which },
  )
}

export function retornachamaWsHorarioAtendimentoZavimo(
  texto: string,
  { context: which }: Call<Switch>,
): void {
  const { name, isOn, unknown } = switches[which]
  const [JsonZavimoConfiguracao, ...others] = readAll(ZavimoConfiguracao, texto)
  if (!JsonZavimoConfiguracao || others.length) Toast(unknown)
  else if (which === 'service' && switches.hours.isOn(JsonZavimoConfiguracao))
    chamaMsgDaz('O controle por horário esta ativado. Desative primeiro para poder configurar manualmente!')
  else {
    const on = isOn(JsonZavimoConfiguracao)
    change = { which, ValueServicoZavimo: on ? '0' : '1' }
    chamaMsgDaz(
      'respostaPerguntaServicoZavimo',
      `${on ? 'DESATIVAR' : 'ATIVAR'} ${name.toLowerCase()}?`,
      'Sim,Não',
      'KivPDV',
      on ? 'takes' : 'about',
    )
  }
}

export function respostaPerguntaServicoZavimo(resposta: string): void {
  if (resposta === 'Sim') chamaConfiguraServicoZavimoFinal()
}

export function chamaConfiguraServicoZavimoFinal(itUsuario = indiceUsuarioLogado): void {
  if (!authorised(rights.switchOnlineOrders, 'chamaConfiguraServicoZavimoFinal', itUsuario)) return
  ChamaServicoAjax(
    switches[change.which].servico,
    'retornachamaWsConfiguraServicoZavimo',
    { Value: change.ValueServicoZavimo },
    { context: change },
  )
}

export function retornachamaWsConfiguraServicoZavimo(texto: string, { context }: Call<Change>): void {
  const { name, failed } = switches[context.which]
  const now = context.ValueServicoZavimo === '0' ? 'DESATIVADO' : 'ATIVADO'
  chamaMsgDaz(Number(texto) >= 1 ? `${name} ${now} com sucesso!` : failed)
}
