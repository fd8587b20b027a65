export * from './open-check'
