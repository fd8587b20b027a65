export * from './quotes'
