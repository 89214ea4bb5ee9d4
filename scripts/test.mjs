import { installPython, runCommand, setUp } from './setup.mjs'

setUp()
installPython()
console.log('Checking types, lint and format …')
runCommand('npm', ['run', '--silent', 'check'])
runCommand('npx', ['jiti', 'scripts/build-all.ts'])
runCommand('npx', ['vitest', 'run', ...process.argv.slice(2)])
