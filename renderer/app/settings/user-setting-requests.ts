import { readBlobAsText } from '@/foundation/helpers/files'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { parseJson } from '@/foundation/helpers/parse-json'
import { readEngineFile, writeEngineFile } from '@/api/engine/files'
import { readIfAny } from '@/api/request'
import { isObject, type UserSetting } from './user-setting-format'

const SETTING_FILE = './.setting.json'
/** Keeps what was in a malformed file, since the next save replaces that. */
const MALFORMED_COPY = './.setting.malformed.json'

const replaceFile = (path: string, content: string, options?: RequestOptions) =>
  writeEngineFile({ path, mode: 'w', content }, options)

/** Nothing where there is no file, or none that the engine lets be read. */
export async function readSettingFile(retries?: number): Promise<Partial<UserSetting> | undefined> {
  const text = await readIfAny(async () => readBlobAsText(await readEngineFile(SETTING_FILE)), retries)
  if (!text) return undefined
  const setting = parseJson(text)
  if (isObject(setting)) return setting
  await replaceFile(MALFORMED_COPY, text)
  console.error(`The settings file is malformed. Its text is kept in ${MALFORMED_COPY}`)
  return undefined
}

export const writeSettingFile = (setting: UserSetting, options?: RequestOptions) =>
  replaceFile(SETTING_FILE, JSON.stringify(setting), options)
