import { isPlainObject } from 'es-toolkit'

/**
 * Deletes all object fields that are null from the data of a response, at every level. The services send null
 * for unset fields, and null would override the default values. Null entries of lists stay, since they may be
 * empty cells of a table.
 */
export function removeNullFields<Data>(data: Data): Data {
  if (Array.isArray(data)) data.forEach(removeNullFields)
  else if (isPlainObject(data)) {
    for (const [name, value] of Object.entries(data)) {
      if (value === null) Reflect.deleteProperty(data, name)
      else removeNullFields(value)
    }
  }
  return data
}
