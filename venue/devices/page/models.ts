import type { Model } from './device'

/** The kinds of device that can be chosen. */
export const models = Object.values(
  import.meta.glob<Model | Model[]>('../models/*.ts', { eager: true, import: 'default' }),
)
  .flat()
  .sort((one, other) => one.name.localeCompare(other.name))
