import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { PluginConfig } from '@common/app'
import { extensionPath } from '../base/paths'

interface ExtensionEntry {
  name: string
  /** Path of the folder that contains the plug-in. */
  resourcePath: string
  config: PluginConfig
}

interface Manifest {
  name: string
  metaData: { publicPath: string; buildInfo: { buildVersion: string } }
}

let extensions: ExtensionEntry[] = []

async function readPlugin(folder: string): Promise<ExtensionEntry | undefined> {
  const path = join(folder, 'mf-manifest.json')
  const text = await readFile(path, 'utf8').catch(() => undefined)
  if (text === undefined) return undefined
  try {
    const { name, metaData }: Manifest = JSON.parse(text)
    // The main window loads code from this address and runs it. So make sure that the address leads to the
    // plug-in's own files.
    const ownAddress = `rpa://extensions/${name}/`
    if (metaData.publicPath !== ownAddress) throw new Error(`Its public path must be ${ownAddress}`)
    const config = {
      name,
      version: metaData.buildInfo.buildVersion,
      entry: `${ownAddress}mf-manifest.json`,
      enabled: true,
    }
    return { name, resourcePath: folder, config }
  } catch (error) {
    console.error(`Error parsing manifest at ${path}:`, error)
    return undefined
  }
}

async function readPluginFolder(base: string): Promise<ExtensionEntry[]> {
  try {
    const names = await readdir(base)
    const plugins = await Promise.all(names.map((name) => readPlugin(join(base, name))))
    return plugins.filter((plugin) => plugin !== undefined)
  } catch (error) {
    const missing = error instanceof Error && 'code' in error && /^(ENOENT|ENOTDIR)$/.test(String(error.code))
    if (!missing) console.error(`Error reading extension directory ${base}:`, error)
    return []
  }
}

/**
 * Searches for plug-ins. This only happens when the client starts, so plug-ins that are added later are only
 * found after a restart.
 */
export async function updatePluginList(folders = extensionPath): Promise<void> {
  extensions = (await Promise.all(folders.map(readPluginFolder))).flat()
}

export function loadExtensions(): PluginConfig[] {
  return extensions.map(({ config }) => config)
}

export function getExtensionResourcePath(name: string): string | undefined {
  return extensions.find((extension) => extension.name === name)?.resourcePath
}
