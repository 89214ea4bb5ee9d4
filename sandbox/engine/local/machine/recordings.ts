/*
 * Returns those of the given paths that lead to existing files.
 */
import { existsSync, statSync } from 'node:fs'
import { isString } from 'es-toolkit'
import type { LocalRequestGroup } from '../local-request-group'

export const recordingRequests: LocalRequestGroup = ({ post }) => {
  // `existsSync` comes first, because `statSync` throws if nothing exists at the path.
  post('/scheduler/video/play', (args) => ({
    exist: args
      .list('videoPaths')
      .filter(isString)
      .filter((path) => existsSync(path) && statSync(path).isFile()),
  }))
}
