/*
 * Builds the client's bundles and skips those whose sources have not changed.
 * `buildChangedBundles` goes through the list in order, compares the newest modification time
 * among a bundle's sources with the text in its stamp file, and builds only if the two differ. The
 * Node bundles get their settings from `nodeBundle`, while the pages use the project's Vite
 * configuration in three modes.
 */
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build, type InlineConfig } from 'vite'
import { aliases, appFolder, root, sandboxFolder } from './paths.ts'

interface Bundle {
  name: string
  sources: string[]
  run: () => Promise<unknown>
}

/**
 * Bundles an entry and the packages that it imports into one file, except for the modules in
 * `external`, which are still loaded at run time. The ending of `fileName` selects the format:
 * `main.cjs` becomes CommonJS, `engine.mjs` an ES module. The output folder isn't emptied, because
 * both sandbox bundles are written to the same one.
 */
function nodeBundle(
  entry: string,
  outDir: string,
  fileName: string,
  external: (string | RegExp)[],
): InlineConfig {
  return {
    configFile: false,
    root,
    logLevel: 'warn',
    resolve: { alias: aliases },
    ssr: { noExternal: true, external: external.filter((name) => typeof name === 'string') },
    build: {
      ssr: join(root, entry),
      outDir,
      emptyOutDir: false,
      target: 'node20',
      sourcemap: true,
      rolldownOptions: {
        external,
        output: {
          format: fileName.endsWith('.cjs') ? 'cjs' : 'es',
          entryFileNames: fileName,
          codeSplitting: false,
        },
      },
    },
  }
}

function copyAppFiles(): void {
  const { name, productName, version, description } = JSON.parse(
    readFileSync(join(root, 'package.json'), 'utf8'),
  )
  mkdirSync(appFolder, { recursive: true })
  // The `main` path must match the folder and file name that the shell bundle uses for its first
  // build.
  writeFileSync(
    join(appFolder, 'package.json'),
    JSON.stringify({ name, productName, version, description, main: 'main/main.cjs' }, null, 2),
  )
  if (existsSync(join(root, 'main/assets'))) {
    cpSync(join(root, 'main/assets'), join(appFolder, 'main/assets'), { recursive: true })
  }
}

/**
 * Each bundle lists these sources, so a change in one of them rebuilds everything.
 */
const shared = ['common', 'scripts', 'package.json', 'package-lock.json']

const bundles: Bundle[] = [
  {
    name: 'shell',
    sources: ['main', 'bridge', ...shared],
    run: async () => {
      await build(nodeBundle('main/index.ts', join(appFolder, 'main'), 'main.cjs', ['electron']))
      await build(nodeBundle('bridge/index.ts', join(appFolder, 'bridge'), 'bridge.cjs', ['electron']))
      copyAppFiles()
    },
  },
  {
    name: 'sandbox desktop',
    sources: ['sandbox/desktop', 'sandbox/host', ...shared],
    run: () =>
      build(
        nodeBundle('sandbox/desktop/index.ts', sandboxFolder, 'desktop.cjs', [
          'playwright-core',
          'playwright',
        ]),
      ),
  },
  {
    name: 'sandbox engine',
    sources: ['sandbox/engine', 'sandbox/host', ...shared],
    run: () => build(nodeBundle('sandbox/engine/index.ts', sandboxFolder, 'engine.mjs', ['playwright'])),
  },
  {
    name: 'pages',
    sources: ['renderer', 'vite.config.ts', ...shared],
    run: async () => {
      for (const mode of ['index', 'boot', 'sub-windows']) {
        await build({ configFile: join(root, 'vite.config.ts'), mode, logLevel: 'warn' })
      }
    },
  },
]

/**
 * Searches folders recursively. A path that doesn't exist throws, so each entry in `sources` must
 * exist.
 */
function newestChange(path: string): number {
  const stat = statSync(path)
  if (!stat.isDirectory()) return stat.mtimeMs
  // Include the modification time of the folder itself, which changes when a file is added or deleted.
  return Math.max(stat.mtimeMs, ...readdirSync(path).map((entry) => newestChange(join(path, entry))))
}

/** Builds the parts of the client whose source files have changed since the last build. */
export async function buildChangedBundles(): Promise<void> {
  const stamps = join(root, 'out/stamps')
  mkdirSync(stamps, { recursive: true })
  for (const { name, sources, run } of bundles) {
    const stamp = join(stamps, name.replace(' ', '-'))
    const newestChangeTime = String(Math.max(...sources.map((source) => newestChange(join(root, source)))))
    // This tests for equality, so a build also runs if the newest time is now earlier than the
    // stored one, for example after a file was deleted.
    if (existsSync(stamp) && readFileSync(stamp, 'utf8') === newestChangeTime) continue
    console.log(`Building the ${name} …`)
    // In a test, `NODE_ENV` is "test". The bundles would then contain the test versions of some libraries,
    // and the next start of the client would use these bundles too.
    const { NODE_ENV = 'production' } = process.env
    process.env.NODE_ENV = 'production'
    // Restores the variable even if the build fails. If it was unset before, it stays
    // `production`.
    await run().finally(() => (process.env.NODE_ENV = NODE_ENV))
    // The stamp is written only after a successful build, so a failed one is tried again. It holds
    // the time read before the build, so a file saved during the build still counts as changed
    // next time.
    writeFileSync(stamp, newestChangeTime)
  }
}
