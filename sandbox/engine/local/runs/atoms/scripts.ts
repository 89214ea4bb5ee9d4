import { evaluateParameter } from '../interpreter/evaluate'
import type { AtomTable, Behaviour, Inputs } from '../interpreter/step'
import { asDictionary, asList, asText } from '../interpreter/values'

const createCallAtom = (target: string, parameters: string, result: string): Behaviour => ({
  async act(step) {
    const inputs: Inputs = new Map()
    for (const { varId, varName, varValue } of asList(step.stored(parameters) ?? '').map(asDictionary)) {
      // Store the value under the id and under the name of the parameter. After the parameter was renamed,
      // its value is found by the id. In a copy of the robot, the id is different, so the value is found by
      // the name.
      const value = structuredClone(await evaluateParameter(step.scope, varValue))
      inputs.set(asText(varId), value).set(asText(varName), value)
    }
    step.set(result, await step.call(await step.text(target), inputs))
  },
})

export const scriptAtoms: AtomTable = {
  'Script.process': createCallAtom('process', 'process_param', 'outputs'),
  'Code.Process': createCallAtom('process', 'process_param', 'outputs'),
  'Script.module': createCallAtom('module', 'module_param', 'returned'),
}
