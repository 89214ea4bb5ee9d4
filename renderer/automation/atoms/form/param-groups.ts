import type { FormItem } from '@/api/console/atoms'
import type { TextKey } from '@/foundation/i18n/i18n'
import type { ParameterLists } from '../../flow/flow-node'

export interface ParamSection {
  key: string
  name?: TextKey
  formItems: FormItem[]
}

/** One tab of the form in which the user edits the parameters of an action. */
export interface ParamGroup {
  key: 'baseParam' | 'advancedParam' | 'exceptParam'
  name: TextKey
  params: ParamSection[]
}

export function buildParamGroups(
  {
    inputList = [],
    outputList = [],
    advanced = [],
    exception = [],
    noAdvanced,
  }: Partial<ParameterLists> & { noAdvanced?: boolean },
  baseForm: FormItem[] = [],
): ParamGroup[] {
  const basic: ParamSection[] = [
    { key: 'base', name: 'atomForm.baseSection', formItems: baseForm },
    { key: 'input', name: 'atomForm.inputSection', formItems: inputList },
    { key: 'output', name: 'atomForm.outputSection', formItems: outputList },
  ]
  const groups: ParamGroup[] = [
    {
      key: 'baseParam',
      name: 'basicParameters',
      params: basic.filter(({ formItems }) => formItems.length > 0),
    },
    { key: 'advancedParam', name: 'advancedParameters', params: [{ key: 'advanced', formItems: advanced }] },
    { key: 'exceptParam', name: 'exceptionHandling', params: [{ key: 'exception', formItems: exception }] },
  ]
  return noAdvanced ? groups.slice(0, 1) : groups
}

/**
 * Whether to show a parameter in the form. A parameter is hidden only if it has conditions (`dynamics`) and
 * these have set `show` to false.
 */
export const isVisibleInForm = ({ dynamics, show }: FormItem) =>
  !dynamics || show === undefined || Boolean(show)
