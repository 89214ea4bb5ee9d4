import { isPlainObject } from 'es-toolkit'
import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import type { SmartVersion } from '../../../state/rows/smart-component'
import { runPython } from '../interpreter/evaluate'
import type { AtomTable, Step } from '../interpreter/step'
import { asNumber, asText } from '../interpreter/values'

/**
 * The Python code of a smart component (written by a language model) is executed as a module with this name.
 * If the code fails, the editor recognizes the component's lines in the traceback by the word "smart".
 */
const MODULE = 'smart_component'

const conversions: Record<string, (value: unknown) => unknown> = {
  Int: asNumber,
  Float: asNumber,
  Str: asText,
}

function versionOf({ node, host }: Step): SmartVersion {
  const component = host.smartComponents.find(({ id }) => node.key.endsWith(`.${id}`))
  const found = component?.versionList.find(({ version }) => version === Number(node.version))
  if (!found) {
    throw new Failure(
      t('智能组件或它的这个版本不存在', 'The smart component, or this version of it, is gone'),
    )
  }
  return found
}

async function argumentsOf(step: Step, { inputList = [] }: SmartVersion) {
  const args: Record<string, unknown> = {}
  for (const { key, types = '', required } of inputList) {
    const value = await step.value(key)
    // If an optional field is empty, don't pass the argument, so that the Python function uses its default
    // value.
    if (value !== '' || required) args[key] = conversions[types]?.(value) ?? value
  }
  return args
}

export const smartAtoms: AtomTable = {
  'Smart.run_code': {
    async act(step) {
      const version = versionOf(step)
      const { smartCode, src, outputList = [] } = version
      if (!src) {
        // The code contains no function, perhaps because of a syntax error. Run the code anyway, because
        // Python then reports this error.
        const source = `${smartCode}\ndef nothing(): pass`
        await runPython(step.scope, { module: MODULE, source, function: 'nothing', args: {} })
        throw new Failure(
          t('智能组件的代码里没有可调用的函数', 'The code of the smart component has no function to call'),
        )
      }
      const args = await argumentsOf(step, version)
      const { value } = await runPython(step.scope, {
        module: MODULE,
        source: smartCode,
        function: src,
        args,
      })
      // If the smart component has several outputs, its function returns either a dictionary with the names
      // of the outputs, or a list in the order of the outputs.
      const partOf = (key: string, place: number) =>
        isPlainObject(value) ? value[key] : [value].flat()[place]
      outputList.forEach(({ key }, place) =>
        step.set(key, outputList.length === 1 ? value : partOf(key, place)),
      )
    },
  },
}
