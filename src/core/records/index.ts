export * from './replies'
