import type { ElementData, PathPiece, WebPath } from '@common/picker-protocol'
import { expect, test } from 'vitest'
import { createElementName } from '../create-element-name'
import { applyPathForm, createElementPathForm } from './path-form'
import { replaceAnchorImage } from './repick'

const special = (value: PathPiece['value']) => ({ rpa: 'special', value: [{ type: 'other', value }] })
const web = (path: WebPath): ElementData => ({ app: 'Chrome', type: 'web', path })
const pictures = { imageUrl: 'data:image/png;base64,AAAA', parentImageUrl: '/stored.png' }
const edited = (data: ElementData, use: 'engine' | 'storage', form = createElementPathForm(data)) =>
  applyPathForm({ name: '', data, ...pictures }, form, use)

test('a web path is stored as it was edited, without what only describes the pick', () => {
  const attrs = [
    { name: 'index', value: 2, checked: true },
    { name: 'id', value: null },
  ]
  const rect = { y: 10, right: 80, bottom: 30 }
  const path = { url: 'u', xpath: '//a', cssSelector: 'a', text: 'Go', rect, similarCount: 3 }
  const data = { ...web({ ...path, pathDirs: [{ tag: 'a', attrs }] }), img: { self: '', parent: '' } }
  const form = createElementPathForm(data)
  expect(form.steps[0]?.attrs.map(({ _typesPattern }) => _typesPattern.length)).toEqual([1, 3])
  form.steps[0]!.attrs[1]!.type = 2
  form.editMode = 'customization'

  const stored = edited(data, 'storage', form)
  expect(stored).toEqual({
    ...web({}),
    path: {
      url: special('u'),
      xpath: special('//a'),
      cssSelector: special('a'),
      text: 'Go',
      checkType: 'customization',
      matchTypes: [],
      pathDirs: [
        {
          tag: 'a',
          value: 'a',
          checked: false,
          attrs: [
            { name: 'index', value: special(2), checked: true, type: 0 },
            { name: 'id', value: special(''), checked: false, type: 2 },
          ],
        },
      ],
    },
  })
  expect(edited(stored, 'storage')).toEqual(stored)
  expect(edited(data, 'engine', form).path).toMatchObject({ rect, similarCount: 3 })
})

test('a desktop path keeps its attributes, and only the engine gets fresh pictures', () => {
  const data = { app: 'Notes', type: 'uia', path: [{ tag_name: 'Pane', name: 'Text', cls: 'Edit' }] }
  const form = createElementPathForm(data)
  form.steps[0]!.value = 'Window'
  form.steps[0]!.attrs[1]!.checked = false
  expect(edited(data, 'engine', form)).toMatchObject({
    img: { self: 'AAAA', parent: '/stored.png' },
    path: [{ tag_name: 'Window', checked: true, disable_keys: ['cls'], name: special('Text') }],
  })
  const similar = edited({ ...data, picker_type: 'SIMILAR', similar_count: 4 }, 'engine')
  expect([similar.img?.self, similar.similar_count, edited(data, 'storage').img?.self]).toEqual([
    '',
    undefined,
    '',
  ])
})

test.each([
  '{"app":"a","type":"uia","path":[null,{"tag_name":"a"}]}',
  '{"app":"a","type":"web","path":{"pathDirs":[null,{"tag":"a","attrs":[null]}]}}',
])('the nulls in %s are passed over', (picked) => {
  expect(createElementPathForm(JSON.parse(picked)).steps).toMatchObject([{ tag: 'a', attrs: [] }])
})

test.each([
  [{}, 'url xpath cssSelector', 'visualization'],
  [{ shadowRoot: true }, 'url cssSelector', 'customization'],
  [{ isFrame: true }, 'iframeXpath xpath cssSelector', 'visualization'],
  [{ isFrame: true, shadowRoot: true }, 'iframeXpath cssSelector', 'customization'],
])('%o has the locators %s', (path, names, editMode) => {
  const form = createElementPathForm(web(path))
  expect([form.locators.map(({ name }) => name).join(' '), form.editMode]).toEqual([names, editMode])
})

test.each([
  [web({ tag: 'button', text: 'Submit' }), 'button_Submit_2'],
  [web({ tag: 'a', text: 'a.b c!d"\n1234' }), 'a_abcd1_1'],
  [web({ tag: '', text: '  ' }), 'unknown_unnamed_1'],
  [web({ text: 'lost' }), '_unnamed_1'],
  [
    { app: 'a', type: 'uia', path: [{ tag_name: 'Window' }, { tag_name: 'Edit', value: '金额' }] },
    'Edit_金额_1',
  ],
  [{ app: 'a', type: 'uia', path: [] }, 'unknown_unnamed_1'],
])('%j is named %s', (data, name) => {
  expect(createElementName(data, (taken) => taken === 'button_Submit_1')).toBe(name)
})

test('a new anchor leaves the target its picture and its place', () => {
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
