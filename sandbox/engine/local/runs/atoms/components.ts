import type { AtomTable } from '../interpreter/step'
import { asDictionary } from '../interpreter/values'

export const componentAtoms: AtomTable = {
  'Code.Component': {
    async act(step) {
      const { key, version, inputList } = step.node
      const inputs = new Map<string, unknown>()
      for (const input of inputList) inputs.set(input.key, structuredClone(await step.value(input.key)))
      const call = { componentId: key.split('.')[2] ?? '', version: Number(version), inputs }
      const outputs = asDictionary(await step.host.runComponent(call, step.scope.place))
      // In a reusable component, the names of the outputs contain `p_variable`. The robot that uses the
      // component stores them under names with `c_variable`, to distinguish them from its own parameters.
      for (const [name, value] of Object.entries(outputs)) {
        step.set(name.replace('p_variable', 'c_variable'), value)
      }
    },
  },
}
