export * from './calls'
export * from './later'
export * from './records'
export * from './restart'
