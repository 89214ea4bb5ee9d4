import type { BatchColumn, ProcessType } from '@common/batch-protocol'
import { textIn } from '@/foundation/i18n/i18n'
import { withColumnChanged, withColumns } from './batch'
import {
  attributesOf,
  plainRules,
  ruleOf,
  rulesWithDialog,
  showingAttribute,
  withRule,
  type RuleWithDialog,
} from './column-rules'
import { columnNameDialog, conditionsDialog, elementDialog, ruleDialog } from './dialogs/column-dialogs'
import type { DataBatch } from './use-data-batch'

export interface ColumnMenuEntry {
  /** Also that of its label, under `dataBatch`. */
  key: string
  choose?: () => unknown
  children?: ColumnMenuEntry[]
  /** The column has rules or conditions of this kind in force. */
  active?: boolean
  checkbox?: { checked: boolean; toggle: () => unknown }
  showEdit?: boolean
}

/** The menu of a column, with what each entry does. */
export function batchColumnMenu(state: DataBatch, index: number): ColumnMenuEntry[] {
  const batch = state.batch.value
  const column = batch.columns[index]
  if (!column) return []
  const { filterConfig, colFilterConfig, colDataProcessConfig } = column
  const hasRules = colDataProcessConfig?.some(({ isEnable }) => isEnable === 1)
  const isShaped = Boolean(hasRules || colFilterConfig?.length || filterConfig?.length)

  const change = (fields: BatchColumn) => state.setBatch(withColumnChanged(state.batch.value, index, fields))
  const splice = (at: number, removed: number, ...added: BatchColumn[]) =>
    state.setColumns(withColumns(batch, batch.columns.toSpliced(at, removed, ...added)))

  async function changeAndFetch(fields?: BatchColumn): Promise<void> {
    if (!fields) return
    change(fields)
    await state.fetchData()
  }

  const rename = async () => {
    const title = await columnNameDialog.open({ title: column.title ?? '' })
    if (title !== undefined) change({ title })
  }

  const setRule = (
    processType: ProcessType,
    isOn: boolean,
    parameters = ruleOf(column, processType)?.parameters ?? [],
  ) =>
    changeAndFetch({
      colDataProcessConfig: withRule(column, { processType, isEnable: isOn ? 1 : 0, parameters }),
    })

  const editRule = async (type: RuleWithDialog) => {
    const parameters = await ruleDialog.open({ type, parameters: ruleOf(column, type)?.parameters })
    if (parameters) await setRule(type, true, parameters)
  }

  const ruleEntry = (type: ProcessType, edit?: () => unknown): ColumnMenuEntry => {
    const rule = ruleOf(column, type)
    const checked = rule?.isEnable === 1
    const showEdit = Boolean(rule?.parameters?.length)
    const toggle = () => (edit && !checked && !showEdit ? edit() : setRule(type, !checked))
    return { key: type, choose: edit ?? toggle, checkbox: { checked, toggle }, showEdit }
  }

  const conditionsEntry = (key: 'colFilterConfig' | 'filterConfig'): ColumnMenuEntry => ({
    key,
    active: Boolean(column[key]?.length),
    async choose() {
      const conditions = await conditionsDialog.open({
        title: textIn('dataBatch', key),
        conditions: column[key] ?? [],
      })
      await changeAndFetch(conditions && { [key]: conditions })
    },
  })

  const shaping: ColumnMenuEntry[] = [
    {
      key: 'colDataProcessConfig',
      active: hasRules,
      children: [
        ...plainRules.map((type) => ruleEntry(type)),
        ...rulesWithDialog.map((type) => ruleEntry(type, () => editRule(type))),
        {
          key: 'clear',
          choose: () => changeAndFetch({ colDataProcessConfig: [], colFilterConfig: [], filterConfig: [] }),
        },
      ],
    },
    conditionsEntry('colFilterConfig'),
    conditionsEntry('filterConfig'),
  ]
  const naming = { key: 'editColumnName', choose: rename }
  if (batch.type !== 'similar') return [naming, ...shaping]

  return [
    naming,
    { key: 'copyColumn', choose: () => splice(index + 1, 0, { ...column, title: `${column.title}_copy` }) },
    { key: 'insertColumnLeft', choose: () => state.newBatch({ index, side: 'left' }) },
    { key: 'insertColumnRight', choose: () => state.newBatch({ index, side: 'right' }) },
    ...(column.isTable ? [] : [{ key: 'similarAdd', choose: () => state.addSimilarData(index) }]),
    {
      key: 'editColumnElement',
      choose: async () => changeAndFetch(await elementDialog.open({ target: column })),
    },
    {
      key: 'toggleColumnData',
      children: attributesOf(column).map((key) => ({
        key,
        // Its rules and filters have yet to see what it shows now.
        choose: () => (isShaped ? changeAndFetch : change)(showingAttribute(column, key)),
      })),
    },
    ...shaping,
    { key: 'deleteColumn', choose: () => splice(index, 1) },
  ]
}
