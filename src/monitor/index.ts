export * from './choices'
export * from './done'
export * from './poll'
export * from './screen'
