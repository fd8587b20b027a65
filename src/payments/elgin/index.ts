import './hub'

export { retornaGravaElginTefTerminalUUID } from './activation'
export { respondePerguntaViasTefWindowsElgin } from './copies'
export * from './plugin'
