/**
 * The operators for filter conditions, in groups. Each key is the translation key of a label, and each value
 * is the engine's name for the operator.
 */
export const batchFilterOperators = {
  math: { equal: '==', notEqual: '!=', lessEqual: '<=', greaterEqual: '>=', less: '<', greater: '>' },
  string: {
    isNull: 'isnull',
    notNull: 'notnull',
    contains: 'contains',
    notContains: 'not_contains',
    enumerate: 'enumerate',
    startsWith: 'startswith',
    notStartsWith: 'not_startswith',
    endsWith: 'endswith',
    notEndsWith: 'not_endswith',
  },
  datetime: { timeBefore: 'time_befor', timeAfter: 'time_after', timeBetween: 'time_between' },
}

const valueKinds: Partial<Record<string, 'none' | 'moment' | 'period'>> = {
  isnull: 'none',
  notnull: 'none',
  time_befor: 'moment',
  time_after: 'moment',
  time_between: 'period',
}

export const getValueKind = (operator: string): 'none' | 'text' | 'moment' | 'period' =>
  valueKinds[operator] ?? 'text'
