import type { ValueItem } from '@/api/console/atoms'

export const tagValueKinds: readonly ValueItem['type'][] = ['var', 'g_var', 'p_var', 'element']

export const isTag = ({ type }: ValueItem) => tagValueKinds.includes(type)
