import { evaluate } from '../interpreter/evaluate'
import type { AtomTable, Behaviour, Inputs } from '../interpreter/step'
import { asDictionary, asList, asText } from '../interpreter/values'

const calling = (target: string, parameters: string, result: string): Behaviour => ({
  async act(step) {
    const inputs: Inputs = new Map()
    for (const { varId, varName, varValue } of asList(step.stored(parameters) ?? '').map(asDictionary)) {
      // The id outlasts a renaming, the name a copy of the robot.
      const value = structuredClone(await evaluate(step.scope, varValue))
      inputs.set(asText(varId), value).set(asText(varName), value)
    }
    step.set(result, await step.call(await step.text(target), inputs))
  },
})

export const scriptAtoms: AtomTable = {
  'Script.process': calling('process', 'process_param', 'outputs'),
  'Code.Process': calling('process', 'process_param', 'outputs'),
  'Script.module': calling('module', 'module_param', 'returned'),
}
