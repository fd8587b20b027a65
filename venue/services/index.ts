// The services, a file a subject. Every function that these files export is a service, called by its name; what
// services share lives in files that aren't listed here.
export * from './accounts'
export * from './cards'
export * from './cash'
export * from './deliveries'
export * from './fiscal'
export * from './house'
export * from './long-requests'
export * from './menu'
export * from './orders'
export * from './partials'
export * from './promoters'
export * from './records'
export * from './sales'
export * from './scales'
export * from './terminals'

export type Services = typeof import('./index')
