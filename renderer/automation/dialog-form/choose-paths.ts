import { utilsManager } from '@/foundation/platform/platform'
import type { FormTypeParams } from '@/api/console/atoms'

/**
 * Opens the file dialog of the operating system. Resolves to the chosen paths, separated by commas, or to an
 * empty text if the user has chosen nothing.
 */
export async function choosePaths({
  file_type,
  filters = [],
  multiple,
  defaultPath = '',
}: FormTypeParams = {}): Promise<string> {
  const kind = file_type === 'folder' || file_type === 'files' ? file_type : 'file'
  try {
    return (
      await utilsManager.showDialog({ file_type: kind, filters: [...filters], multiple, defaultPath })
    ).join(',')
  } catch (error) {
    console.error(error)
    return ''
  }
}
