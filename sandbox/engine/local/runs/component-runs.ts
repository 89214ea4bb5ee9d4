import { join } from 'node:path'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import { findComponentVersion } from '../../state/component-versions'
import { MAIN_PROCESS } from '../../state/rows/process'
import type { RobotSnapshot } from '../../state/rows/robot-snapshot'
import { installMissingPackages } from '../python/install-missing-packages'
import type { ComponentCall, Host, Place } from './interpreter/host'
import { Interpreter } from './interpreter/interpreter'
import { StepFailure } from './interpreter/step-failure'
import { Python } from './python'

const GONE = t('该组件或它的这个版本已不存在', 'This component, or this version of it, no longer exists')
const NESTED = t('组件中不能再使用组件', 'A component cannot use another component')

/**
 * Runs the reusable components that a robot uses. Each component has its own variables, Python modules,
 * packages and elements.
 */
export class ComponentRuns {
  private readonly pythons = new Map<RobotSnapshot, Python>()

  constructor(private readonly robot: Host) {}

  /** Runs a reusable component and returns its output parameters. */
  async run({ componentId, version, inputs }: ComponentCall, caller: Place): Promise<unknown> {
    const snapshot = findComponentVersion(this.robot.state, componentId, version)?.source.snapshot
    const main = snapshot?.processes.find(({ name }) => name === MAIN_PROCESS)
    if (!snapshot || !main) throw new Failure(GONE)
    if (!this.pythons.has(snapshot)) {
      await installMissingPackages(
        this.robot,
        join(this.robot.state.packageFolder, componentId),
        snapshot.requirements,
      )
    }
    try {
      const host = this.hostFor(componentId, snapshot, caller)
      return await new Interpreter(snapshot, host).run({ resourceId: main.id, values: {}, inputs })
    } catch (error) {
      if (!(error instanceof StepFailure)) throw error
      // The user can't see the actions inside a reusable component. So report the error at the action of the
      // robot that uses the component, and mention the failed action only in the message.
      const { message, place } = error
      throw new Failure(
        t(
          `组件第 ${place.line} 行“${place.atomic}”：${message}`,
          `Line ${place.line} of the component, "${place.atomic}": ${message}`,
        ),
      )
    }
  }

  /**
   * Creates the environment in which a reusable component runs. Everything that the component logs is
   * reported with the line number of one action: the action with which the robot uses the component.
   */
  private hostFor(componentId: string, snapshot: RobotSnapshot, { atomic: _, ...line }: Place): Host {
    const { robot } = this
    const { state, language, signal, table, browser, secrets } = robot
    const python =
      this.pythons.get(snapshot) ??
      new Python(snapshot.modules, join(state.packageFolder, componentId), signal)
    this.pythons.set(snapshot, python)
    return {
      state,
      language,
      signal,
      table,
      browser,
      secrets,
      python,
      smartComponents: snapshot.smartComponents,
      // The robot can pass one of its elements to the component. So the component also needs the robot's
      // elements.
      elements: [...snapshot.elements, ...robot.elements],
      report: (data) => robot.report({ ...data, ...line }),
      ask: (window) => robot.ask({ ...window, ...line }),
      pauseIfNeeded: () => robot.pauseIfNeeded(),
      beforeLine: () => robot.pauseIfNeeded(),
      runComponent: () => Promise.reject(new Failure(NESTED)),
    }
  }
}
