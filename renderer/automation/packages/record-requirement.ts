import { addRequire, getRequireList, updateRequire, type Requirement } from '@/api/console/requirements'
import { orNoRows } from '@/api/request'

/** Package indexes take `Tiny_Tax` and `tiny-tax` for the same name. */
export const comparableName = (packageName: string) => packageName.toLowerCase().replace(/[-_.]+/g, '-')

/** Lists a package among those that its robot needs: once, however its name is written. */
export async function recordRequirement(installed: Requirement): Promise<void> {
  const { robotId, packageName, packageVersion, mirror } = installed
  const name = comparableName(packageName)
  const listed = (await orNoRows(getRequireList({ robotId }))).find(
    (record) => comparableName(record.packageName) === name,
  )
  if (listed) await updateRequire({ ...listed, robotId, packageVersion, mirror })
  else await addRequire(installed)
}
