// npm run endurance [sales]: a day of sales while the network, the server and the browser fail around them.
import { installBrowser, installPackages, run } from './install.mjs'

installPackages()
installBrowser()
process.env.SALES = process.argv[2] ?? '1000'
run('npx', 'vitest', 'run', '--config', 'e2e/vitest.config.ts', 'e2e/nothing-lost')
