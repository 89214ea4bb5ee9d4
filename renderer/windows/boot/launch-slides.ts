import type { TextKey } from '@/foundation/i18n/i18n'

interface LaunchSlide {
  picture: string
  title: TextKey
  description: TextKey
}

const steps = [1, 2, 3, 4] as const

const groups: LaunchSlide[][] = [
  steps.map((step) => ({
    picture: `dark-designer-illustration-${step}`,
    title: 'launch.designer.text',
    description: `launch.designer.desc${step}`,
  })),
  steps.map((step) => ({
    picture: `dark-actuator-illustration-${step}`,
    title: 'launch.actuator.text',
    description: `launch.actuator.desc${step}`,
  })),
  ([1, 2] as const).map((step) => ({
    picture: `dark-market-illustration-${step}`,
    title: `launch.market.text${step}`,
    description: `launch.market.desc${step}`,
  })),
]

/**
 * Returns the slides of a random group, so that each start of the client presents another group of features.
 */
export function chooseRandomSlides(): LaunchSlide[] {
  return groups[Math.floor(Math.random() * groups.length)] ?? []
}
