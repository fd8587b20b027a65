// Starts the venue's server from the command line.
import { parseArgs } from 'node:util'
import { visitor } from './operators'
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
console.log(
  `Servidor 127.0.0.1, porta ${venue.port}, terminal 1; operador ${visitor.Codigo}, senha ${visitor.Senha}`,
)

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => venue.stop())
