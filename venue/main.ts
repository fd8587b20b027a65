// Starts the venue's server from the command line. `--host 0.0.0.0` opens it to the phones in the venue's network,
// and `--venue boate` tries another sort of venue, with a file of its own.

import { networkInterfaces } from 'node:os'
import { parseArgs } from 'node:util'
import { operators, replacePublicPasswords } from './demo/operators'
import { settingsOf, terminalKinds } from './demo/settings'
import { demoVenues, isDemoName } from './demo/venues'
import { startVenue } from './server/server'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8800' },
    host: { type: 'string', default: '127.0.0.1' },
    venue: { type: 'string', default: 'bar' },
    file: { type: 'string' },
    page: { type: 'string', default: 'dist' },
  },
})

const { venue: demo } = values
if (!isDemoName(demo)) {
  for (const [name, { title }] of Object.entries(demoVenues)) console.error(`--venue ${name}: ${title}`)
  process.exit(1)
}
const file = values.file ?? `venue/data/${demo === 'bar' ? 'venue' : demo}.sqlite`

const { port, records, stop } = await startVenue({ ...values, demo, file, port: Number(values.port) }).catch(
  (error) => {
    console.error(`O servidor não pôde iniciar: ${error.message}`)
    process.exit(1)
  },
)
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, stop)

const everywhere = values.host === '0.0.0.0'
const addresses = Object.values(networkInterfaces())
  .flatMap((network) => network ?? [])
  .filter(({ family, internal }) => family === 'IPv4' && !internal)
for (const address of everywhere ? addresses.map((network) => network.address) : [values.host])
  console.log(`KivPDV: http://${address}:${port}/`)
const isOpen = !['127.0.0.1', 'localhost'].includes(values.host)
if (isOpen) replacePublicPasswords(records)
const staff = records.find(operators)
console.log(`${settingsOf(records).Nome} (${demoVenues[demo].title}), porta ${port}`)
for (const line of terminalKinds(records)) console.log(line)
for (const { Nome, Codigo, Senha } of isOpen ? staff : staff.slice(0, 1))
  console.log(`Operador ${Codigo}, senha ${Senha} (${Nome})`)
