import type { Row } from '../../base/table'
import type { ComponentUse } from './component'
import type { ElementGroup, PickedElement } from './element'
import type { GlobalVariable } from './global-variable'
import type { Parameter } from './parameter'
import type { Process } from './process'
import type { PythonModule } from './python-module'
import type { Requirement } from './requirement'
import type { SmartComponent } from './smart-component'

/** A copy of the complete content of a robot. All parts keep their ids, because flows refer to these ids. */
export interface RobotSnapshot {
  processes: Row<Process>[]
  modules: Row<PythonModule>[]
  globals: Row<GlobalVariable>[]
  parameters: Row<Parameter>[]
  requirements: Row<Requirement>[]
  componentUses: Row<ComponentUse>[]
  smartComponents: Row<SmartComponent>[]
  groups: Row<ElementGroup>[]
  elements: Row<PickedElement>[]
}
