export * from './calls'
export * from './exit'
export * from './records'
export * from './restart'
