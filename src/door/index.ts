export * from './generated-card'
