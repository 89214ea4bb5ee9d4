import { isJSON, omit } from 'es-toolkit'
import { Failure } from '../base/failure'

const isText = (value: unknown) => typeof value === 'string' || typeof value === 'number'

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/**
 * Creates the error for an invalid request. Only a faulty client sends such requests, so the reason is meant
 * for developers: it is only in English, and the HTTP status is 400.
 */
export function createInvalidRequestError(reason: string): Failure {
  return new Failure(reason, { status: 400 })
}

/**
 * The arguments of a request. The client sends some in the path, some in the query and some in the body of
 * the request. This class combines them.
 */
export class Arguments {
  private readonly values: Record<string, unknown>

  constructor(...sources: unknown[]) {
    this.values = Object.assign({}, ...sources.filter(isRecord))
  }

  /** Returns a required argument as a string. Throws a Failure if the argument is missing or empty. */
  text(name: string): string {
    const text = this.optionalText(name)
    if (!text) throw createInvalidRequestError(`The argument "${name}" is missing.`)
    return text
  }

  /**
   * Returns an id that the client has generated. The id becomes the name of a file, so only letters, digits,
   * `_` and `-` are allowed.
   */
  newId(name: string): string {
    const id = this.text(name)
    if (!/^[\w-]{1,100}$/.test(id)) throw createInvalidRequestError(`The argument "${name}" is no id.`)
    return id
  }

  /** Returns an optional argument as a string, or an empty string if the argument is missing. */
  optionalText(name: string): string {
    return this.texts(name)[name] ?? ''
  }

  /**
   * Returns the arguments with these names as strings, without the missing ones. Numbers are converted to
   * strings, because the client sends some ids as numbers.
   */
  texts<Name extends string>(...names: Name[]): Partial<Record<Name, string>> {
    const texts: Partial<Record<Name, string>> = {}
    for (const name of names) {
      const value = this.values[name]
      if (isText(value)) texts[name] = String(value)
    }
    return texts
  }

  /** Returns an argument that must be a whole number of at least 0, such as a count or an index. */
  wholeNumber(name: string): number {
    const value = this.values[name]
    if (typeof value !== 'number' || !Number.isSafeInteger(value) || value < 0) {
      throw createInvalidRequestError(`The argument "${name}" is no whole number.`)
    }
    return value
  }

  /**
   * Returns an argument that must be a whole number from 1 to `most`. The number may be sent as a string,
   * because all arguments in a query are strings.
   */
  count(name: string, most: number): number {
    const count = Number(this.text(name))
    if (Number.isInteger(count) && count >= 1 && count <= most) return count
    throw createInvalidRequestError(`The argument "${name}" is no whole number from 1 to ${most}.`)
  }

  /** Returns an argument as a string. Throws a Failure if the string isn't valid JSON. */
  jsonText(name: string): string {
    const text = this.text(name)
    if (!isJSON(text)) throw createInvalidRequestError(`The argument "${name}" is no JSON.`)
    return text
  }

  value(name: string): unknown {
    return this.values[name]
  }

  /** Returns all arguments except those with these names. */
  allExcept(...names: string[]): Record<string, unknown> {
    return omit(this.values, names)
  }

  isTrue(name: string): boolean {
    return this.values[name] === true || this.values[name] === 'true'
  }

  /**
   * The client can filter a list by an argument of the request. Returns whether the argument with the name
   * `filter` equals `value`. An empty or missing argument matches every value.
   */
  matchesFilter(filter: string, value: string): boolean {
    return ['', value].includes(this.optionalText(filter))
  }

  record(name: string): Arguments {
    return new Arguments(this.values[name])
  }

  list(name: string): unknown[] {
    const value = this.values[name]
    if (!Array.isArray(value)) throw createInvalidRequestError(`The argument "${name}" is not a list.`)
    return value
  }

  textList(name: string): string[] {
    const list = this.list(name)
    if (!list.every(isText)) throw createInvalidRequestError(`The argument "${name}" is not a list of texts.`)
    return list.map(String)
  }

  records(name: string): Arguments[] {
    return this.list(name).map((value) => new Arguments(value))
  }
}
