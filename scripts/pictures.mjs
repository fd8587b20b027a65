// npm run pictures: the README's pictures, as the browser tests see these screens.
import { copyFileSync, mkdirSync } from 'node:fs'
import { installBrowser, installPackages, run } from './install.mjs'

const pictures = { till: 'table-1280', 'order-pad': 'pad-360', monitor: 'monitor-1280' }

installPackages()
installBrowser()
process.env.PICTURES = '1'
run('npx', 'vitest', 'run', '--config', 'e2e/vitest.config.ts', 'e2e/ui/look', 'e2e/monitor')
mkdirSync('docs', { recursive: true })
for (const [name, taken] of Object.entries(pictures))
  copyFileSync(`e2e/pictures/${taken}.png`, `docs/${name}.png`)
