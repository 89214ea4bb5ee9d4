import { expect, test, vi } from 'vitest'
import { renderMarkdown, type RenderedMarkdown } from './markdown'

vi.stubGlobal('window', { localStorage: { getItem: () => '4711' } })

const htmlOf = ({ settled, open }: RenderedMarkdown) => settled.join('') + open

test.each([
  ['<img src=x onerror=alert(1)>', '<p>&lt;img src=x onerror=alert(1)&gt;</p>'],
  [
    '[a](javascript:alert(1)) [b](file:///etc) [c](/x)',
    '<p>[a](javascript:alert(1)) [b](file:///etc) [c](/x)</p>',
  ],
  [
    '![a](https://a.test/)',
    '<p>!<a href="https://a.test/" target="_blank" rel="noopener noreferrer">a</a></p>',
  ],
  [
    'http://localhost:4711/api/robot/market-resource/delete-app?appId=1',
    '<p>http://localhost:4711/api/robot/market-resource/delete-app?appId=1</p>',
  ],
  ['main.py\nnext', '<p>main.py<br>\nnext</p>'],
])('%s is shown without harm', (text, html) => {
  expect(htmlOf(renderMarkdown(text)).trim()).toBe(html)
})

test('a text that grows letter by letter looks at each moment as it does when read whole', () => {
  const text =
    '# T\n\none\n\n1. a\n\n2. b\n\n   more\n\n```py\nx\n\n\ny\n```\r\n\r\na|b\n-|-\n1|2\n\nhead\n===\n\nend'
  let grown = renderMarkdown('')
  for (let length = 1; length <= text.length; length++) {
    grown = renderMarkdown(text.slice(0, length), grown)
    expect(htmlOf(grown)).toBe(htmlOf(renderMarkdown(text.slice(0, length))))
  }
  expect(grown.open).toBe('<h1>head</h1>\n<p>end</p>\n')
  expect(htmlOf(renderMarkdown('another', grown))).toBe('<p>another</p>\n')
})
