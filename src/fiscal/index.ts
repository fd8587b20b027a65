export * from './consumer'
export * from './danfe'
export * from './mei-note'
export * from './nfce-status'
