import { isPlainObject } from 'es-toolkit'

/**
 * The services send null for what was never set, which would win over every default. Takes such fields out of an
 * answer that has just come in, and leaves the entries of lists, such as empty cells.
 */
export function dropNulls<Answer>(answer: Answer): Answer {
  if (Array.isArray(answer)) answer.forEach(dropNulls)
  else if (isPlainObject(answer)) {
    for (const [name, value] of Object.entries(answer)) {
      if (value === null) Reflect.deleteProperty(answer, name)
      else dropNulls(value)
    }
  }
  return answer
}
