// A bar with tables, a counter and deliveries. The other venues are told as what differs from it.
import type { DemoVenue } from './kind'

export const bar: DemoVenue = {
  title: 'bar e restaurante, com entregas',
  settings: {},
}
