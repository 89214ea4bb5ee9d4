import type { AtomDefinition, FormItem } from '@/api/console/atoms'
import type { ProcessParameter } from '@/api/console/params'
import { t } from '@/foundation/i18n/i18n'
import { createComponentKey } from './atom-keys'
import type { SavedItem, SavedNode } from './flow-node'
import { parseVarValue } from './form-value'

type Parameter = Pick<ProcessParameter, 'varName' | 'varDirection' | 'varType' | 'varDescribe' | 'varValue'>

const componentParamFormTypes: Record<string, FormItem['formType']> = {
  DIRPATH: { type: 'INPUT_VARIABLE_PYTHON_FILE', params: { filters: [], file_type: 'folder' } },
  PATH: { type: 'INPUT_VARIABLE_PYTHON_FILE', params: { file_type: 'file' } },
  WebPick: { type: 'PICK', params: { use: 'ELEMENT' } },
  WinPick: { type: 'PICK', params: { use: 'ELEMENT' } },
  IMGPick: { type: 'PICK', params: { use: 'CV' } },
  Date: { type: 'INPUT_VARIABLE_PYTHON_DATETIME' },
}

export function componentParamToFormItem(parameter: Parameter): FormItem {
  const { varName, varDirection, varType, varDescribe, varValue } = parameter
  const isOutput = varDirection === 1
  const name = isOutput ? varName.replace('p_variable', 'c_variable') : varName
  const item = { key: name, name, types: varType, title: varDescribe || varName, required: !isOutput }
  return isOutput
    ? { ...item, formType: { type: 'RESULT' }, default: varValue, value: [{ type: 'var', value: name }] }
    : {
        ...item,
        formType: componentParamFormTypes[varType] ?? { type: 'INPUT_VARIABLE_PYTHON' },
        value: parseVarValue(varValue),
      }
}

/**
 * Creates the action definition of a reusable component. The parameters of the component's main flow become
 * the parameters of the action.
 */
export function componentDefinitionFromAttrs(component: {
  componentId: string
  componentName?: string
  componentAttrs: readonly Parameter[]
}): AtomDefinition {
  const itemsOf = (direction: number) =>
    component.componentAttrs
      .filter(({ varDirection }) => varDirection === direction)
      .map(componentParamToFormItem)
  return {
    key: createComponentKey(component.componentId),
    title: component.componentName || t('componentName'),
    version: '',
    icon: '',
    comment: '',
    inputList: itemsOf(0),
    outputList: itemsOf(1),
    noAdvanced: true,
  }
}

/**
 * Changes an action to another version of the reusable component that it runs. Parameters that exist in both
 * versions keep their values.
 */
export function changeComponentVersion(
  node: SavedNode,
  { version, inputList, outputList }: AtomDefinition,
): SavedNode {
  const carried = (items: FormItem[] = [], former: SavedItem[] = []) =>
    items.map(({ key, value }) => ({ key, value: former.find((item) => item.key === key)?.value ?? value }))
  return {
    ...node,
    version,
    inputList: carried(inputList, node.inputList),
    outputList: carried(outputList, node.outputList),
  }
}
