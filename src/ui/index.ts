export * from './keypad'
export * from './message'
export * from './prompt'
export * from './toast'
