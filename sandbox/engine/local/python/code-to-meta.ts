/*
 * Describes a smart component from its Python source. The handler runs the function `describe` of
 * CODE_READER in a Python process, handing over the user's code as plain text, and returns the
 * resulting description. A Python error becomes a Failure that points to a line of that code.
 */
import { asyncNoop } from 'es-toolkit'
import { Failure } from '../../base/failure'
import { t } from '../../base/language'
import type { LocalRequestGroup } from '../local-request-group'
import { Python, PythonError } from '../runs/python'
import { CODE_READER } from './code-reader'

function createFailure({ message, traceback }: PythonError): Failure {
  const line = /"smart_component", line (\d+)/.exec(traceback)?.[1] ?? '?'
  return new Failure(t(`代码第 ${line} 行有误：${message}`, `Line ${line} of the code is wrong: ${message}`))
}

export const codeToMetaRequests: LocalRequestGroup = ({ post }) => {
  post('/scheduler/smart/code-to-meta', async (args) => {
    const done = new AbortController()
    const task = {
      module: 'reader',
      source: CODE_READER,
      function: 'describe',
      args: { code: args.optionalText('code') },
    }
    try {
      const { value } = await new Python([], '', done.signal).run(
        { ...task, variables: {}, gv: {} },
        asyncNoop,
      )
      // `describe` returns None if the top level has no public function.
      if (!value) throw new Failure(t('代码里没有可调用的函数', 'The code has no function to call'))
      return value
    } catch (error) {
      throw error instanceof PythonError ? createFailure(error) : error
    } finally {
      done.abort()
    }
  })
}
