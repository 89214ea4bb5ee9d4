import { readBlobAsText } from '@/foundation/helpers/files'
import type { RequestOptions } from '@/foundation/transport/envelope'
import { parseJson } from '@/foundation/helpers/parse-json'
import { readEngineFile, writeEngineFile } from '@/api/engine/files'
import { RequestError } from '@/foundation/transport/request-error'
import { FileRefusedError } from './file-refused-error'
import { isObject, type UserSetting } from './user-setting-format'

const SETTING_FILE = './.setting.json'
/** Keeps what was in a malformed file, since the next save replaces that. */
const MALFORMED_COPY = './.setting.malformed.json'

const replaceFile = (path: string, content: string, options?: RequestOptions) =>
  writeEngineFile({ path, mode: 'w', content }, options)

/** Empty where there is surely no file. */
async function readSettingText(): Promise<string> {
  try {
    return await readBlobAsText(await readEngineFile(SETTING_FILE))
  } catch (error) {
    if (!(error instanceof RequestError && error.httpStatus)) throw error
    if (error.httpStatus === 404) return ''
    throw new FileRefusedError(error.message)
  }
}

/** A refusal may come in place of the bytes, under the same status. Every save writes `commonSetting`. */
const isEnvelope = (answer: object) => 'code' in answer && !('commonSetting' in answer)

export async function readSettingFile(): Promise<Partial<UserSetting>> {
  const text = await readSettingText()
  if (!text) return {}
  const setting = parseJson(text)
  if (isObject(setting) && isEnvelope(setting)) throw new FileRefusedError(text)
  if (isObject(setting)) return setting
  await replaceFile(MALFORMED_COPY, text)
  console.error(`The settings file is malformed. Its text is kept in ${MALFORMED_COPY}`)
  return {}
}

export const writeSettingFile = (setting: UserSetting, options?: RequestOptions) =>
  replaceFile(SETTING_FILE, JSON.stringify(setting), options)
