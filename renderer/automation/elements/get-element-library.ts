import type { ElementType } from '@/api/console/elements'
import { useElementsStore } from './elements-store'
import { useCvStore } from './images/cv-store'

export const getElementLibrary = (type: ElementType) => (type === 'cv' ? useCvStore() : useElementsStore())
