import { installPython, run, setUp } from './setup.mjs'

setUp()
installPython()
console.log('Checking types, lint and format …')
run('npm', ['run', '--silent', 'check'])
run('npx', ['jiti', 'scripts/build-all.ts'])
run('npx', ['vitest', 'run', ...process.argv.slice(2)])
