/*
 * Checks in a browser how an avatar is drawn from its properties, and how the user selects one in
 * the picker. The first test reads computed styles, so the expected colours are written as the
 * browser reports them.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import { userEvent } from 'vitest/browser'
import { defineComponent, h, ref } from 'vue'
import Avatar from './Avatar.vue'
import AvatarPicker from './AvatarPicker.vue'

const violet = 'rgb(114, 111, 255)'
/**
 * The same colour as `#FA541C` in the cases below: FA is 250, 54 is 84 and 1C is 28.
 */
const orange = 'rgb(250, 84, 28)'
const transparent = 'rgba(0, 0, 0, 0)'

// The emoji consists of two UTF-16 units, so taking only the first unit would break it. The
// `url(...)` case makes sure that a colour can't bring in a background image.
test.each([
  [{ robotName: '发票机器人' }, violet, '发', undefined],
  [{ robotName: '🤖 robot' }, violet, '🤖', undefined],
  [{ robotName: 'Robot', color: 'url(https://example.com/)' }, violet, 'R', undefined],
  [
    { robotName: 'Robot', icon: 'avatar-internet-1', color: '#FA541C' },
    transparent,
    '',
    '#avatar-internet-1',
  ],
  [{ robotName: 'Robot', icon: 'avatar-office-supplies-9' }, transparent, '', '#avatar-office-supplies-9'],
  [{ robotName: 'Robot', icon: 'robot', color: '#FA541C' }, orange, '', '#robot'],
  [{}, 'rgba(0, 0, 0, 0.03)', '', '#avatar-comp-1'],
])(
  'for the properties %j, the avatar has the background %s, the letter "%s" and the icon %s',
  (props, background, letter, icon) => {
    const { container } = render(Avatar, { props })
    const avatar = container.querySelector('.rpa-avatar')
    expect(avatar && getComputedStyle(avatar).backgroundColor).toBe(background)
    expect(avatar && getComputedStyle(avatar).backgroundImage).toBe('none')
    expect(avatar?.textContent?.trim()).toBe(letter)
    expect(container.querySelector('use')?.getAttribute('href')).toBe(icon)
  },
)

test('the user can select an avatar with the mouse or the arrow keys', async () => {
  const value = ref('robot')
  const list = ['robot', 'user', 'globe'].map((icon) => ({ icon }))
  // The parent passes each new value back to the picker, so the checked tile follows the
  // selection.
  const screen = render(
    defineComponent(
      () => () =>
        h(AvatarPicker, {
          list,
          value: value.value,
          'onUpdate:value': (icon: string) => (value.value = icon),
        }),
    ),
  )
  const tiles = screen.getByRole('radio')
  await tiles.nth(2).click()
  expect(value.value).toBe('globe')
  expect(tiles.elements().map((tile) => tile.ariaChecked)).toEqual(['false', 'false', 'true'])

  await userEvent.keyboard('{ArrowLeft}')
  await expect.poll(() => value.value).toBe('user')
  await expect.element(tiles.nth(1)).toHaveFocus()
  // Only the selected tile can be reached with Tab. The arrow keys move between the tiles.
  expect(tiles.elements().map((tile) => tile.getAttribute('tabindex'))).toEqual(['-1', '0', '-1'])
})
