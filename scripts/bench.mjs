// npm run bench [name]: what a touch, a search, a start and a waiting sale cost as the menu and the queue grow.
import { installBrowser, installPackages, run } from './install.mjs'

installPackages()
installBrowser()
run('npx', 'vitest', 'run', '--config', 'bench/vitest.config.ts', '--reporter=dot', ...process.argv.slice(2))
