import { addRequire, getRequireList, updateRequire, type Requirement } from '@/api/console/requirements'
import { resolveToList } from '@/api/request'

/** Returns the name in a form that can be compared: `Tiny_Tax` and `tiny-tax` are the same Python package. */
export const normalizePackageName = (packageName: string): string =>
  packageName.toLowerCase().replace(/[-_.]+/g, '-')

/**
 * Adds an installed Python package to the list of packages that the robot needs. If the package is already in
 * the list, perhaps with another spelling, its entry is updated instead.
 */
export async function saveRequiredPackage(installed: Requirement): Promise<void> {
  const { robotId, packageName, packageVersion, mirror } = installed
  const name = normalizePackageName(packageName)
  const listed = (await resolveToList(getRequireList({ robotId }))).find(
    (record) => normalizePackageName(record.packageName) === name,
  )
  if (listed) await updateRequire({ ...listed, robotId, packageVersion, mirror })
  else await addRequire(installed)
}
