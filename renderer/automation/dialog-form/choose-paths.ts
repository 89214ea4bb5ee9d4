import { utilsManager } from '@/foundation/platform/platform'
import type { FormTypeParams } from '@/api/console/atoms'

/** The paths that the user chooses in the system's dialog, joined by commas; empty for none. */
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
