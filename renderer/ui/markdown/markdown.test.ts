/*
 * Checks the HTML for risky or ambiguous text, and that rendering in steps gives the same result
 * as rendering at once.
 */
import { expect, test, vi } from 'vitest'
import { renderMarkdown, type RenderedMarkdown } from './markdown'

// Returns 4711 for every key; the localhost case below uses the same number and has to remain
// plain text.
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
])('renderMarkdown returns HTML without images, scripts or unsafe links for the text %j', (text, html) => {
  expect(htmlOf(renderMarkdown(text)).trim()).toBe(html)
})

test('if text is added letter by letter, renderMarkdown returns the same HTML as for the whole text', () => {
  // Later letters change the meaning of earlier ones here: `head` is a paragraph until `===`
  // follows, and `a|b` becomes a table only with its second row.
  const text =
    '# T\n\none\n\n1. a\n\n2. b\n\n   more\n\n```py\nx\n\n\ny\n```\r\n\r\na|b\n-|-\n1|2\n\nhead\n===\n\nend'
  let result = renderMarkdown('')
  for (let length = 1; length <= text.length; length++) {
    // Each step continues from the previous result, while the comparison starts afresh.
    result = renderMarkdown(text.slice(0, length), result)
    expect(htmlOf(result)).toBe(htmlOf(renderMarkdown(text.slice(0, length))))
  }
  expect(result.open).toBe('<h1>head</h1>\n<p>end</p>\n')
  // This text doesn't continue the previous one, so nothing of the old result may remain.
  expect(htmlOf(renderMarkdown('another', result))).toBe('<p>another</p>\n')
})
