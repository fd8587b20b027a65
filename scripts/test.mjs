// npm test: everything that must hold, on a machine that may have nothing yet.
import { installBrowser, installPackages, run } from './install.mjs'

installPackages()
installBrowser()
run('npm', 'run', 'check')
run('npm', 'run', 'browser')
run('npm', 'run', 'oldest')
