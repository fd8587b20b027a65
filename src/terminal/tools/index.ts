export * from './calculator'
export * from './idle'
export * from './inspector'
export * from './load-test'
