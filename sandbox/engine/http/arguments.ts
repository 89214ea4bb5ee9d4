import { isJSON, omit } from 'es-toolkit'
import { Failure } from '../base/failure'

const isText = (value: unknown) => typeof value === 'string' || typeof value === 'number'

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The page and the service disagree, which no message to the user can mend. */
export function malformed(reason: string): Failure {
  return new Failure(reason, { status: 400 })
}

/** What a request was given, in its query or its body: pages use either. */
export class Arguments {
  private readonly values: Record<string, unknown>

  constructor(...sources: unknown[]) {
    this.values = Object.assign({}, ...sources.filter(isRecord))
  }

  /** A text that must be there. */
  text(name: string): string {
    const text = this.optional(name)
    if (!text) throw malformed(`The argument "${name}" is missing.`)
    return text
  }

  /** An id that the page has made up. It becomes the name of a file. */
  newId(name: string): string {
    const id = this.text(name)
    if (!/^[\w-]{1,100}$/.test(id)) throw malformed(`The argument "${name}" is no id.`)
    return id
  }

  /** A text that may be missing or empty. */
  optional(name: string): string {
    return this.texts(name)[name] ?? ''
  }

  /** Those of the texts that were given, empty ones too; ids may come as numbers. */
  texts<Name extends string>(...names: Name[]): Partial<Record<Name, string>> {
    const texts: Partial<Record<Name, string>> = {}
    for (const name of names) {
      const value = this.values[name]
      if (isText(value)) texts[name] = String(value)
    }
    return texts
  }

  /** A count, or a position counted from 0. */
  wholeNumber(name: string): number {
    const value = this.values[name]
    if (typeof value !== 'number' || !Number.isSafeInteger(value) || value < 0) {
      throw malformed(`The argument "${name}" is no whole number.`)
    }
    return value
  }

  /** How many of something are wanted; a query brings it as text. */
  count(name: string, most: number): number {
    const count = Number(this.text(name))
    if (Number.isInteger(count) && count >= 1 && count <= most) return count
    throw malformed(`The argument "${name}" is no whole number from 1 to ${most}.`)
  }

  /** A text that must be JSON, and is kept as text. */
  jsonText(name: string): string {
    const text = this.text(name)
    if (!isJSON(text)) throw malformed(`The argument "${name}" is no JSON.`)
    return text
  }

  value(name: string): unknown {
    return this.values[name]
  }

  /** Everything else that was given. */
  besides(...names: string[]): Record<string, unknown> {
    return omit(this.values, names)
  }

  isTrue(name: string): boolean {
    return this.values[name] === true || this.values[name] === 'true'
  }

  /** A filter that is left empty admits every value. */
  admits(filter: string, value: string): boolean {
    return ['', value].includes(this.optional(filter))
  }

  record(name: string): Arguments {
    return new Arguments(this.values[name])
  }

  list(name: string): unknown[] {
    const value = this.values[name]
    if (!Array.isArray(value)) throw malformed(`The argument "${name}" is not a list.`)
    return value
  }

  textList(name: string): string[] {
    const list = this.list(name)
    if (!list.every(isText)) throw malformed(`The argument "${name}" is not a list of texts.`)
    return list.map(String)
  }

  records(name: string): Arguments[] {
    return this.list(name).map((value) => new Arguments(value))
  }
}
