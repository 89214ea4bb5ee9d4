import { dropNulls } from '@/foundation/helpers/drop-nulls'
import type { TriggerSettings } from '../engine/triggers'

/** Throws where a task's text is no JSON. */
export const triggerSettingsIn = (taskJson: string): TriggerSettings => dropNulls(JSON.parse(taskJson))
