/*
 * Gives a flow access to what the host's state keeps outside the robot: shared variables, shared
 * files and credentials. Each action looks up its entry by a text parameter and stores the result
 * in an output of the step.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { AtomTable } from '../interpreter/step'
import { readPathParameter } from './files'

export const sharedAtoms: AtomTable = {
  'Enterprise.get_shared_variable': {
    // The spread creates a new object, so adding or replacing a key in the robot's variable leaves
    // the shared variable unchanged.
    act: async (step) =>
      step.set('shared', {
        ...step.host.state.sharedVariables.get(await step.text('shared_variable')).values,
      }),
  },
  'Enterprise.download_shared_file': {
    async act(step) {
      const { fileName, content } = step.host.state.sharedFiles.get(await step.text('shared_file'))
      const folder = await readPathParameter(step, 'folder_path')
      // `basename` drops folders from the name, so "a/b.txt" is written as "b.txt" directly in the
      // chosen folder.
      const file = join(folder, basename(fileName))
      await mkdir(folder, { recursive: true })
      await writeFile(file, content)
      step.set('downloaded', file)
    },
  },
  'Enterprise.get_credential': {
    async act(step) {
      const { state, secrets } = step.host
      const name = await step.text('credential')
      const credential = state.credentials.find((row) => row.name === name)
      if (!credential) {
        throw new Failure(t(`本机没有凭据“${name}”`, `This computer has no credential "${name}"`))
      }
      const password = state.vault.decrypt(credential.sealedPassword)
      // Add the password to the host's `secrets` first, so that it is registered there before the
      // flow can use it.
      secrets.add(password)
      step.set('password', password)
    },
  },
}
