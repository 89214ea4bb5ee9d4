import { Failure } from '../../../base/failure'
import { t } from '../../../base/language'
import { asDictionary, asList, asText } from './values'

const GLOBAL = /^gv\['(.*?)'\]/
const ACCESS =
  /^(?:\[(?<position>-?\d+)\]|\['(?<key>.*?)'\]|\.(?<method>strip|upper|lower)\(\)|\.(?<field>[^.[]+))/

function itemAt(value: unknown, position: number): unknown {
  const item = asList(value).at(position)
  if (item !== undefined) return item
  const counted = position < 0 ? position : position + 1
  throw new Failure(t(`列表没有第 ${counted} 项`, `The list has no item ${counted}`))
}

function entryOf(value: unknown, name: string): unknown {
  const dictionary = asDictionary(value)
  if (Object.hasOwn(dictionary, name)) return dictionary[name]
  throw new Failure(t(`没有名为“${name}”的值`, `There is no value named "${name}"`))
}

function access(
  value: unknown,
  { position, key, method, field }: Record<string, string | undefined>,
): unknown {
  if (position) return itemAt(value, Number(position))
  if (!method) return entryOf(value, key ?? field ?? '')
  const text = asText(value)
  return method === 'strip' ? text.trim() : method === 'upper' ? text.toUpperCase() : text.toLowerCase()
}

const lengthOf = (value: unknown) =>
  typeof value === 'object' && value ? Object.keys(value).length : [...asText(value)].length

/**
 * The variables that a flow can use while it is being executed: its own variables and parameters, and the
 * global variables of the robot.
 */
export class Variables {
  readonly locals = new Map<string, unknown>()

  constructor(readonly globals: Map<string, unknown>) {}

  /**
   * Returns the value of a variable, or a part of this value. `reference` is the name of the variable, which
   * can be followed by an index, a key or a function such as `.strip()`. It is never executed as code.
   */
  read(reference: string, isGlobal = false): unknown {
    const measured = /^len\((.*)\)$/.exec(reference)?.[1]
    if (measured) return lengthOf(this.read(measured, isGlobal))

    const global = GLOBAL.exec(reference)
    const isPlainName = this.holderOf(reference, isGlobal).has(reference)
    const head = global?.[0] ?? (isPlainName ? reference : reference.replace(/[.[].*/s, ''))
    const name = global?.[1] ?? head
    const holder = this.holderOf(name, isGlobal || !!global)
    if (!holder.has(name)) {
      throw new Failure(t(`变量“${name}”还没有值`, `The variable "${name}" has no value yet`))
    }

    let value = holder.get(name)
    for (let rest = reference.slice(head.length); rest;) {
      const next = ACCESS.exec(rest)
      if (!next?.groups) throw new Failure(t(`无法理解“${reference}”`, `"${reference}" cannot be understood`))
      value = access(value, next.groups)
      rest = rest.slice(next[0].length)
    }
    return value
  }

  write(reference: string, value: unknown): void {
    const global = GLOBAL.exec(reference)?.[1]
    this.holderOf(global ?? reference, global !== undefined).set(global ?? reference, value)
  }

  private holderOf(name: string, isGlobal: boolean): Map<string, unknown> {
    return isGlobal || (!this.locals.has(name) && this.globals.has(name)) ? this.globals : this.locals
  }
}
