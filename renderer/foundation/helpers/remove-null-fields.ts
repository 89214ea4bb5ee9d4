import { isPlainObject } from 'es-toolkit'

/**
 * Deletes all fields that are null from the data of a response, also in nested objects. The server sends null
 * for missing values, which would prevent default values from being used. In lists, null stays, because it
 * may be an empty cell of a table.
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
