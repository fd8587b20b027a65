export * from './operator-prompt'
export * from './operators'
