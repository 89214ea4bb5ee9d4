import type { RobotExecuteRecord } from '@/api/console/records'
import { useCancelRecordStore } from '@/automation/run/cancel-record-store'
import { dataTableModal, logModal } from '@/automation/run/viewers/viewers'
import { formatDuration } from '@/foundation/helpers/duration'
import { t, type TextKey } from '@/foundation/i18n/i18n'
import { utilsManager } from '@/foundation/platform/platform'
import { confirm, operation, OperMenu, type OperMenuOption, type TableColumnType } from '@/ui'
import { h } from 'vue'
import RecordResult from './RecordResult.vue'

type Row = RobotExecuteRecord
type Column = Omit<TableColumnType<Row>, 'title'> & { title: TextKey }

interface RecordColumnsOptions {
  /**
   * Whether the table lists the runs of all robots, of one robot or of one task. The tables for one robot or
   * task have fewer columns.
   */
  of: 'all' | 'robot' | 'task'
  remove: (executeId: string) => void
  reload: () => void
}

/** Returns the columns for a table of run records. Their titles are translation keys. */
export function useRecordColumns({ of, remove, reload }: RecordColumnsOptions): Column[] {
  const cancels = useCancelRecordStore()

  async function cancel(record: Row): Promise<void> {
    const isAgreed = await confirm({
      title: t('record.cancelConfirmTitle'),
      content: t('record.cancelConfirmContent', { name: record.robotName ?? '' }),
      okText: t('confirm'),
      cancelText: t('cancel'),
    })
    if (isAgreed) await cancels.cancelRecord(record, reload)
  }

  const viewers: OperMenuOption<Row>[] = [
    operation('runningLog', 'record.logDetail', 'log', ({ executeId, robotName }) =>
      logModal.open({ record: { executeId, robotName }, type: of === 'robot' ? 'modal' : 'drawer' }),
    ),
    {
      ...operation<Row>('runningDataTable', 'dataSheet', 'sheet', ({ robotName, dataTablePath = '' }) =>
        dataTableModal.open({ record: { robotName, dataTablePath } }),
      ),
      disableFn: ({ dataTablePath }) => !dataTablePath,
    },
    {
      ...operation<Row>('runningVideo', 'record.videoPlay', 'video-play', ({ videoLocalPath = '' }) =>
        utilsManager.playVideo(videoLocalPath),
      ),
      disableFn: ({ videoExist }) => videoExist !== '0',
    },
  ]
  const cancelling = operation('cancel', 'cancel', 'stop', cancel)
  const deleting = operation<Row>('delete', 'delete', 'market-del', ({ executeId }) => remove(executeId))
  const menuOf = ({ result, executeId }: Row) =>
    result === 'robotExecute' && !cancels.isCancelling(executeId)
      ? [...viewers, cancelling, deleting]
      : [...viewers, deleting]

  const robot: Column[] = [
    { dataIndex: 'robotName', title: 'robotName', ellipsis: true },
    {
      key: 'robotVersion',
      title: 'record.version',
      width: 70,
      customRender: ({ record }) => (Number(record.robotVersion) ? record.robotVersion : '--'),
    },
  ]
  const task: Column = {
    key: 'taskName',
    title: 'taskName',
    ellipsis: true,
    customRender: ({ record }) => record.taskName || '--',
  }
  const time = { width: of === 'robot' ? 150 : 156, sorter: of !== 'task', ellipsis: true }
  const times: Column[] = [
    { dataIndex: 'startTime', title: 'startTime', ...time },
    { dataIndex: 'endTime', title: 'endTime', ...time },
  ]
  const duration: Column = {
    key: 'executeTime',
    title: 'record.duration',
    width: 80,
    customRender: ({ record }) => formatDuration(record.executeTime ?? 0),
  }
  return [
    ...{ all: [...robot, task], task: robot, robot: [] }[of],
    // The runs of a task are listed below the row of the task. Put the times last there, so that they are
    // aligned with the times of the task.
    ...(of === 'task' ? [duration, ...times] : [...times, duration]),
    {
      key: 'result',
      title: 'result',
      width: of === 'task' ? 150 : 100,
      customRender: ({ record }) => h(RecordResult, { record }),
    },
    {
      key: 'oper',
      title: 'operate',
      width: 76,
      customRender: ({ record: row }) => h(OperMenu, { row, moreOpts: menuOf(row) }),
    },
  ]
}
