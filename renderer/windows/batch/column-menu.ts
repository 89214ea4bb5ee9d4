/*
 * Turns one column of the batch into menu entries whose actions edit that column. The column and
 * its rules are read once, when the menu is built, so the menu must be built again after the batch
 * has changed. The actions create new column data and pass it to the state; a change of rules,
 * conditions or the element also starts a fetch. A dialog result of undefined ends an action
 * without a change.
 */
import type { BatchColumn, ProcessType } from '@common/batch-protocol'
import { lookUpText } from '@/foundation/i18n/i18n'
import { changeColumn, replaceColumns } from './batch'
import {
  getExistingCellAttributes,
  plainRules,
  findColumnRule,
  rulesWithDialog,
  displayCellAttribute,
  setColumnRule,
  type RuleWithDialog,
} from './column-rules'
import { columnNameDialog, conditionsDialog, elementDialog, ruleDialog } from './dialogs/column-dialogs'
import type { DataBatch } from './use-data-batch'

export interface ColumnMenuEntry {
  /** Identifies the menu entry. Its label has the translation key `dataBatch.` followed by this key. */
  key: string
  choose?: () => unknown
  children?: ColumnMenuEntry[]
  /** Whether the column has rules or conditions of the kind that this menu entry edits. */
  active?: boolean
  checkbox?: { checked: boolean; toggle: () => unknown }
  showEdit?: boolean
}

/** Creates the menu with which the user edits a column of the collected data. */
export function batchColumnMenu(state: DataBatch, index: number): ColumnMenuEntry[] {
  const batch = state.batch.value
  const column = batch.columns[index]
  if (!column) return []
  const { filterConfig, colFilterConfig, colDataProcessConfig } = column
  const hasRules = colDataProcessConfig?.some(({ isEnable }) => isEnable === 1)
  const hasRulesOrFilters = Boolean(hasRules || colFilterConfig?.length || filterConfig?.length)

  // Reads the batch again, because it may have been replaced while a dialog was open.
  const change = (fields: BatchColumn) => state.setBatch(changeColumn(state.batch.value, index, fields))
  const spliceColumns = (at: number, removed: number, ...added: BatchColumn[]) =>
    state.setColumns(replaceColumns(batch, batch.columns.toSpliced(at, removed, ...added)))

  async function changeAndFetch(fields?: BatchColumn): Promise<void> {
    if (!fields) return
    // `fetchData` takes no arguments, so the change has to be in the state first.
    change(fields)
    await state.fetchData()
  }

  const rename = async () => {
    const title = await columnNameDialog.open({ title: column.title ?? '' })
    // An empty name doesn't count as cancelled; `replaceColumns` then uses the column letter as
    // the title.
    if (title !== undefined) change({ title })
  }

  // Without new parameters, the rule keeps its old ones, so switching it off and on again loses
  // nothing.
  const setRule = (
    processType: ProcessType,
    isOn: boolean,
    parameters = findColumnRule(column, processType)?.parameters ?? [],
  ) =>
    changeAndFetch({
      colDataProcessConfig: setColumnRule(column, { processType, isEnable: isOn ? 1 : 0, parameters }),
    })

  const editRule = async (type: RuleWithDialog) => {
    const parameters = await ruleDialog.open({ type, parameters: findColumnRule(column, type)?.parameters })
    if (parameters) await setRule(type, true, parameters)
  }

  const ruleEntry = (type: ProcessType, edit?: () => unknown): ColumnMenuEntry => {
    const rule = findColumnRule(column, type)
    const checked = rule?.isEnable === 1
    const showEdit = Boolean(rule?.parameters?.length)
    // A rule with a dialog opens it here only if the rule is off and has no saved parameters. For
    // example, a Prefix that is off but has parameters is switched on directly.
    const toggle = () => (edit && !checked && !showEdit ? edit() : setRule(type, !checked))
    return { key: type, choose: edit ?? toggle, checkbox: { checked, toggle }, showEdit }
  }

  const conditionsEntry = (key: 'colFilterConfig' | 'filterConfig'): ColumnMenuEntry => ({
    key,
    active: Boolean(column[key]?.length),
    async choose() {
      const conditions = await conditionsDialog.open({
        title: lookUpText('dataBatch', key),
        conditions: column[key] ?? [],
      })
      // An empty list is truthy, so removing the last condition is stored and fetched; only
      // undefined stops here.
      await changeAndFetch(conditions && { [key]: conditions })
    },
  })

  const ruleAndFilterEntries: ColumnMenuEntry[] = [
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
  const renameEntry = { key: 'editColumnName', choose: rename }
  // Columns of a whole table can't be inserted, copied or deleted one by one. The same short menu
  // appears while only headers are selected, because the type is still undefined then.
  if (batch.type !== 'similar') return [renameEntry, ...ruleAndFilterEntries]

  return [
    renameEntry,
    {
      key: 'copyColumn',
      // The copy gets its field from its new position: copying the first column of A:one B:two
      // gives A:one B:one_copy C:two.
      choose: () => spliceColumns(index + 1, 0, { ...column, title: `${column.title}_copy` }),
    },
    { key: 'insertColumnLeft', choose: () => state.newBatch({ index, side: 'left' }) },
    { key: 'insertColumnRight', choose: () => state.newBatch({ index, side: 'right' }) },
    ...(column.isTable ? [] : [{ key: 'similarAdd', choose: () => state.addSimilarData(index) }]),
    {
      key: 'editColumnElement',
      // The result is merged into the column, so fields that the dialog leaves out keep their
      // values.
      choose: async () => changeAndFetch(await elementDialog.open({ target: column })),
    },
    {
      key: 'toggleColumnData',
      children: getExistingCellAttributes(column).map((key) => ({
        key,
        // This menu entry makes the cells display another HTML attribute. If the column has rules or filters,
        // the engine has to apply them to this attribute.
        choose: () => (hasRulesOrFilters ? changeAndFetch : change)(displayCellAttribute(column, key)),
      })),
    },
    ...ruleAndFilterEntries,
    { key: 'deleteColumn', choose: () => spliceColumns(index, 1) },
  ]
}
