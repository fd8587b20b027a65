import './sale'

export * from './prompt'
export * from './resolver'
export * from './reversal'
