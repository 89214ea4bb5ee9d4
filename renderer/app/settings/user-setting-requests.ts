import { readBlobAsText } from '@/foundation/helpers/files'
import { http_default } from '@/foundation/transport/http'
import { readEngineFile, writeEngineFile } from '@/api/engine/files'
import { isAxiosError } from 'axios'
import { isObject, type UserSetting } from './user-setting-format'

const SETTING_FILE = './.setting.json'
/** Keeps what was in a malformed file, since the next save replaces that. */
const MALFORMED_COPY = './.setting.malformed.json'

const replaceFile = (path: string, content: string) => writeEngineFile({ path, mode: 'w', content })

const readText = async () => readBlobAsText(await readEngineFile(SETTING_FILE))

/** Empty where there is no file; fails when there may be one that can't be read now. */
async function readSettingText(): Promise<string> {
  try {
    return await readText()
  } catch (error) {
    if (!isAxiosError(error) || !error.response) throw error
    if (error.response.status === 404) return ''
    // Not every engine tells a missing file by that status. Adding nothing creates it, and leaves any other as it is.
    const nothing = { path: SETTING_FILE, mode: 'a', content: '' }
    await http_default.post('/scheduler/file/write', nothing, { toast: false })
    return readText()
  }
}

function parseObject(text: string): object | undefined {
  try {
    const value: unknown = JSON.parse(text)
    return isObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

export async function readSettingFile(): Promise<Partial<UserSetting>> {
  const text = await readSettingText()
  if (!text) return {}
  const setting = parseObject(text)
  if (setting) return setting
  await replaceFile(MALFORMED_COPY, text)
  console.error(`The settings file is malformed. Its text is kept in ${MALFORMED_COPY}`)
  return {}
}

export const writeSettingFile = (setting: UserSetting) => replaceFile(SETTING_FILE, JSON.stringify(setting))
