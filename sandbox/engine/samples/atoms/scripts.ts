/*
 * Describes the actions with which a flow calls other code of its robot: a sub-process or a Python
 * module. Each action pairs a select for the target with a list of parameters that is tied to this
 * select. The `row` texts refer to inputs and outputs by key, as in `@{outputs}`, so a renamed key
 * must change in both languages too.
 */
import { t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { atom, control, result } from './define'

/**
 * `linkage` must equal the key of the select in the same action, which is `process` for
 * `process_param` and `module` for `module_param`.
 */
const inputsOf = (key: string, linkage: string) =>
  control('PROCESSPARAM', key, t('输入参数', 'Inputs'), { types: 'List', default: [], params: { linkage } })

/**
 * Both keys of this action share one description, so an edit here reaches older and newer flows
 * alike.
 */
const runProcess = (key: string) =>
  atom(key, t('运行子流程', 'Run sub-process'), {
    icon: 'atom-process',
    row: t(
      '运行子流程 @{process}，输出参数保存到 @{outputs}',
      'Run the sub-process @{process}; keep its outputs as @{outputs}',
    ),
    help: t(
      '运行本应用的另一个流程。它的输出参数按名称放在一个字典里。',
      'Runs another process of this robot. Its output parameters come back in a dictionary, by name.',
    ),
    inputs: [
      control('SELECT', 'process', t('选择子流程', 'Sub-process'), {
        required: true,
        options: [],
        params: { filters: ['Process'] },
      }),
      inputsOf('process_param', 'process'),
    ],
    outputs: [result('outputs', t('输出参数', 'Outputs'), 'Dict')],
  })

/**
 * The action that runs a sub-flow, with the key that it has in older flows. In newer flows, its key is
 * `Script.process`.
 */
export const formerRunProcess = runProcess('Code.Process')

/**
 * Only the `Script.process` variant belongs here. Adding `formerRunProcess` would list the same
 * action twice.
 */
export const scriptAtoms: AtomGroup = {
  key: 'scripts',
  title: t('子流程与 Python', 'Sub-processes and Python'),
  icon: 'atom-process',
  atoms: [
    runProcess('Script.process'),
    atom('Script.module', t('运行Python模块', 'Run Python module'), {
      icon: 'atom-python',
      row: t(
        '运行模块 @{module}，结果保存到 @{returned}',
        'Run the module @{module}; keep its result as @{returned}',
      ),
      help: t(
        '调用模块中的 main(args)，args 是参数的字典，gv 是全局变量。结果是它的返回值；没有返回值时是 args 中的输出参数。',
        'Calls main(args) of the module: args holds its parameters, gv the global variables. The result is what it returns, or else the output parameters in args.',
      ),
      inputs: [
        control('SELECT', 'module', t('选择Python模块', 'Python module'), {
          required: true,
          options: [],
          params: { filters: ['PyModule'] },
        }),
        inputsOf('module_param', 'module'),
      ],
      outputs: [result('returned', t('结果', 'Result'), 'Any')],
    }),
  ],
}
