// Starts the venue's server from the command line.
import { parseArgs } from 'node:util'
import { startVenue } from './server'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8800' },
    host: { type: 'string' },
    file: { type: 'string', default: 'venue/data/venue.sqlite' },
    page: { type: 'string', default: 'dist' },
  },
})

const venue = await startVenue({ ...values, port: Number(values.port) })
console.log(`KivPDV: ${venue.url}`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => venue.stop())
