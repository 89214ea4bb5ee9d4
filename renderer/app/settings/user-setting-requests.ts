import { readBlobAsText } from '@/foundation/helpers/files'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { parseJson } from '@/foundation/helpers/parse-json'
import { readEngineFile, writeEngineFile } from '@/api/engine/files'
import { readIfExists } from '@/api/request'
import { isObject, type UserSetting } from './user-setting-format'

const SETTING_FILE = './.setting.json'
/**
 * If the settings file is damaged, its text is copied to this file, because the next save overwrites the
 * settings file.
 */
const MALFORMED_COPY = './.setting.malformed.json'

const replaceFile = (path: string, content: string, options?: RequestOptions) =>
  writeEngineFile({ path, mode: 'w', content }, options)

/**
 * Reads the settings file. Resolves to undefined if the file doesn't exist, can't be parsed, or if the engine
 * refuses to read it.
 */
export async function readSettingFile(retries?: number): Promise<Partial<UserSetting> | undefined> {
  const text = await readIfExists(async () => readBlobAsText(await readEngineFile(SETTING_FILE)), retries)
  if (!text) return undefined
  const setting = parseJson(text)
  if (isObject(setting)) return setting
  await replaceFile(MALFORMED_COPY, text)
  console.error(`The settings file is malformed. Its text is kept in ${MALFORMED_COPY}`)
  return undefined
}

export const writeSettingFile = (setting: UserSetting, options?: RequestOptions) =>
  replaceFile(SETTING_FILE, JSON.stringify(setting), options)
