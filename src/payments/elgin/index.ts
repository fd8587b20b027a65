import './hub'

export { retornaGravaElginTefTerminalUUID } from './activation'
export { clickReimpressaoSelecionado, respondePerguntaViasTefWindowsElgin } from './copies'
export * from './plugin'
