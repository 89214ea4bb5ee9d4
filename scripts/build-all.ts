/*
 * Builds, when run as a script, the bundles whose sources have changed.
 */
import { buildChangedBundles } from './build.ts'

await buildChangedBundles()
