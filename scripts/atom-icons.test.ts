/*
 * Guards against actions, groups or extension groups that name an undefined icon; a failure lists
 * the missing names instead of a count.
 */
import { expect, test } from 'vitest'
import { catalogue } from '../sandbox/engine/samples/atoms/catalogue.ts'
import { iconNames } from './icon-names.ts'

test('each icon name in the catalogue of actions is defined in iconNames', () => {
  const { atoms, groups, extensionGroups } = catalogue
  const icons = [...atoms.values(), ...groups, ...extensionGroups].map(({ icon }) => icon)
  expect(icons.filter((icon) => !(icon in iconNames))).toEqual([])
})
