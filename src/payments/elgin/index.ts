import './hub'

export { retornaGravaElginTefTerminalUUID } from './activation'
export * from './plugin'
