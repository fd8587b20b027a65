import { stored } from './storage'

export const state = {
  /** The login screen hasn't shown yet since the page loaded. */
  InicioSistema: true,
  /** The next show of the login screen restores what the device kept. */
  LimpaTudoSistema: true,
  /** An operator is at work on a screen. */
  loginOK: false,
  /** Everything that the terminal works from has arrived. */
  carregamentoCardapioOK: false,
  /** The user has closed the application: what ends with it must not start again. */
  chamouSairAppPosTef: false,
}

/** This device's terminal number, sent with most requests; empty until the device is registered. */
export const configTerminal = (): string => stored('configTerminal') ?? ''

/** The sale mode at work. */
const telaVenda = (): number => Number(stored('telaVenda'))
export const ehBalcao = (): boolean => telaVenda() === 1
export const ehEntrega = (): boolean => telaVenda() === 2
export const ehMesa = (): boolean => telaVenda() === 3
export const ehCartao = (): boolean => telaVenda() === 4
export const ehMesaCartao = (): boolean => ehMesa() || ehCartao()
