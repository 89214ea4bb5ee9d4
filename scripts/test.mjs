import { run, setUp } from './setup.mjs'

setUp()
run('npm', ['run', '--silent', 'check'])
run('npx', ['jiti', 'scripts/build-all.ts'])
run('npx', ['vitest', 'run', ...process.argv.slice(2)])
