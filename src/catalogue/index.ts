export * from './codes'
export * from './prices'
export * from './promotions'
