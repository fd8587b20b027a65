// Where the page stands since it loaded, which terminal it is, and in which way it sells.
import { stored } from './storage'

export const state = {
  /** The login screen hasn't shown yet since the page loaded. */
  InicioSistema: true,
  /** The next show of the login screen restores what the device kept. */
  LimpaTudoSistema: true,
  /** An operator is at work on a screen. */
  loginOK: false,
  /** Everything that sales need has arrived. */
  carregamentoCardapioOK: false,
  /** The user has closed the application: what ends with it must not start again. */
  chamouSairAppPosTef: false,
}

/** This device's terminal number, sent with most requests; empty until the device is registered. */
export const configTerminal = (): string => stored('configTerminal') ?? ''

/** The ways of selling, as `telaVenda` and `Tela` number them. */
export const telas = { balcao: 1, entrega: 2, mesa: 3, cartao: 4 } as const

/** The way of selling at work. */
export const telaVendaAtual = (): number => Number(stored('telaVenda'))
export const ehBalcao = (): boolean => telaVendaAtual() === telas.balcao
export const ehEntrega = (): boolean => telaVendaAtual() === telas.entrega
export const ehMesa = (): boolean => telaVendaAtual() === telas.mesa
export const ehCartao = (): boolean => telaVendaAtual() === telas.cartao
export const ehMesaCartao = (): boolean => ehMesa() || ehCartao()
