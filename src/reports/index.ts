export * from './dates'
export * from './list'
export * from './promoters'
