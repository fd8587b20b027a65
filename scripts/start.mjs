// npm start: a bar on this machine, from nothing to the address to open.
import { installPackages, run } from './install.mjs'

installPackages()
run('npx', 'vite', 'build', '--logLevel', 'warn')
run('npx', 'tsx', 'venue/main.ts', ...process.argv.slice(2))
