import type { TaskRow } from '@/api/console/tasks'
import { manualTrigger, taskFutureTime } from '@/api/engine/triggers'
import { t } from '@/foundation/i18n/i18n'
import { minimizeThisWindow } from '@/foundation/platform/window-moves'
import { globalLoading, GlobalModal, message } from '@/ui'
import { h } from 'vue'
import RunTimes from './RunTimes.vue'

export async function runTask({ taskId }: TaskRow): Promise<void> {
  globalLoading.open({ msg: t('startingTask'), timeout: 5 })
  try {
    await manualTrigger({ task_id: taskId })
    void message.success(t('startTaskSuccess'))
    minimizeThisWindow()
  } finally {
    globalLoading.close()
  }
}

/** Displays the next five run times of a task. */
export async function openSheculedTaskList({ taskId }: TaskRow): Promise<void> {
  const times = (await taskFutureTime({ task_id: taskId, times: 5 }))?.next_exec_times ?? []
  GlobalModal.info({
    title: t('aboutExecuteTime'),
    content: h(RunTimes, { times, emptyText: t('noScheduleTasks') }),
  })
}
