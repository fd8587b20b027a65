import './charge'

export * from './polling'
export { retornaPix } from './requests'
export * from './settings'
