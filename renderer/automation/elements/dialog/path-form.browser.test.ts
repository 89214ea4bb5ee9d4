import type { ElementData, PathPiece, WebPath } from '@common/picker-protocol'
import { expect, test } from 'vitest'
import { createElementName } from '../create-element-name'
import { applyPathForm, createElementPathForm } from './path-form'
import { replaceAnchorImage } from './repick'

const createPathValue = (value: PathPiece['value']) => ({ rpa: 'special', value: [{ type: 'other', value }] })
const createWebElement = (path: WebPath): ElementData => ({ app: 'Chrome', type: 'web', path })
const pictures = { imageUrl: 'data:image/png;base64,AAAA', parentImageUrl: '/stored.png' }
const applyEditedForm = (data: ElementData, use: 'engine' | 'storage', form = createElementPathForm(data)) =>
  applyPathForm({ name: '', data, ...pictures }, form, use)

test('the stored data of a web element contains its edited path, but not its position on the screen', () => {
  const attrs = [
    { name: 'index', value: 2, checked: true },
    { name: 'id', value: null },
  ]
  const rect = { y: 10, right: 80, bottom: 30 }
  const path = { url: 'u', xpath: '//a', cssSelector: 'a', text: 'Go', rect, similarCount: 3 }
  const data = {
    ...createWebElement({ ...path, pathDirs: [{ tag: 'a', attrs }] }),
    img: { self: '', parent: '' },
  }
  const form = createElementPathForm(data)
  expect(form.steps[0]?.attrs.map(({ _typesPattern }) => _typesPattern.length)).toEqual([1, 3])
  form.steps[0]!.attrs[1]!.type = 2
  form.editMode = 'customization'

  const stored = applyEditedForm(data, 'storage', form)
  expect(stored).toEqual({
    ...createWebElement({}),
    path: {
      url: createPathValue('u'),
      xpath: createPathValue('//a'),
      cssSelector: createPathValue('a'),
      text: 'Go',
      checkType: 'customization',
      matchTypes: [],
      pathDirs: [
        {
          tag: 'a',
          value: 'a',
          checked: false,
          attrs: [
            { name: 'index', value: createPathValue(2), checked: true, type: 0 },
            { name: 'id', value: createPathValue(''), checked: false, type: 2 },
          ],
        },
      ],
    },
  })
  expect(applyEditedForm(stored, 'storage')).toEqual(stored)
  expect(applyEditedForm(data, 'engine', form).path).toMatchObject({ rect, similarCount: 3 })
})

test('a picture in the form of a data URL is sent to the engine, but not stored in the element data', () => {
  const data = { app: 'Notes', type: 'uia', path: [{ tag_name: 'Pane', name: 'Text', cls: 'Edit' }] }
  const form = createElementPathForm(data)
  form.steps[0]!.value = 'Window'
  form.steps[0]!.attrs[1]!.checked = false
  expect(applyEditedForm(data, 'engine', form)).toMatchObject({
    img: { self: 'AAAA', parent: '/stored.png' },
    path: [{ tag_name: 'Window', checked: true, disable_keys: ['cls'], name: createPathValue('Text') }],
  })
  const similar = applyEditedForm({ ...data, picker_type: 'SIMILAR', similar_count: 4 }, 'engine')
  expect([similar.img?.self, similar.similar_count, applyEditedForm(data, 'storage').img?.self]).toEqual([
    '',
    undefined,
    '',
  ])
})

test.each([
  '{"app":"a","type":"uia","path":[null,{"tag_name":"a"}]}',
  '{"app":"a","type":"web","path":{"pathDirs":[null,{"tag":"a","attrs":[null]}]}}',
])('createElementPathForm ignores null values in the element data %s', (picked) => {
  expect(createElementPathForm(JSON.parse(picked)).steps).toMatchObject([{ tag: 'a', attrs: [] }])
})

test.each([
  [{}, 'url xpath cssSelector', 'visualization'],
  [{ shadowRoot: true }, 'url cssSelector', 'customization'],
  [{ isFrame: true }, 'iframeXpath xpath cssSelector', 'visualization'],
  [{ isFrame: true, shadowRoot: true }, 'iframeXpath cssSelector', 'customization'],
])(
  'for the path %j of a web element, the form contains the locators %s and the edit mode %s',
  (path, names, editMode) => {
    const form = createElementPathForm(createWebElement(path))
    expect([form.locators.map(({ name }) => name).join(' '), form.editMode]).toEqual([names, editMode])
  },
)

test.each([
  [createWebElement({ tag: 'button', text: 'Submit' }), 'button_Submit_2'],
  [createWebElement({ tag: 'a', text: 'a.b c!d"\n1234' }), 'a_abcd1_1'],
  [createWebElement({ tag: '', text: '  ' }), 'unknown_unnamed_1'],
  [createWebElement({ text: 'lost' }), '_unnamed_1'],
  [
    { app: 'a', type: 'uia', path: [{ tag_name: 'Window' }, { tag_name: 'Edit', value: '金额' }] },
    'Edit_金额_1',
  ],
  [{ app: 'a', type: 'uia', path: [] }, 'unknown_unnamed_1'],
])('for the element data %j, createElementName returns %s', (data, name) => {
  expect(createElementName(data, (taken) => taken === 'button_Submit_1')).toBe(name)
})

test('if the second picture that helps to find an image is replaced, the first picture stays unchanged', () => {
  const draft = {
    name: 'a',
    imageUrl: '/a.png',
    imageId: '1',
    parentImageId: '2',
    data: { pos: { self_x: 1, self_y: 2 } },
  }
  const pos = { self_x: 9, self_y: 9, parent_x: 3, parent_y: 4 }
  expect(replaceAnchorImage(draft, { pos, img: { self: 'X', parent: 'Y' } })).toMatchObject({
    imageUrl: '/a.png',
    imageId: '1',
    parentImageUrl: 'data:image/png;base64,Y',
    data: { defaultAnchor: false, pos: { ...pos, self_x: 1, self_y: 2 } },
  })
})
