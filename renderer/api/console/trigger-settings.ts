import { removeNullFields } from '@/foundation/helpers/remove-null-fields'
import type { TriggerSettings } from '../engine/triggers'

/**
 * Reads the settings of a trigger from the `taskJson` of its task. Throws an error if this text is no valid
 * JSON.
 */
export const parseTriggerSettings = (taskJson: string): TriggerSettings =>
  removeNullFields(JSON.parse(taskJson))
