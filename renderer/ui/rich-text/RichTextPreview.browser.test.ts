/*
 * Renders HTML in the preview and inspects the resulting elements. HTML as the editor writes it
 * has to come through unchanged, while scripts, foreign styles and unsuitable links have to
 * disappear. The script tests share one flag on `window`, which is never reset: once a script has
 * run, the cases after it fail too.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-vue'
import RichTextPreview from './RichTextPreview.vue'

declare global {
  interface Window {
    attacked?: boolean
  }
}

/**
 * Each HTML text below contains this statement in a different place, so a single flag shows
 * whether any of them ran.
 */
const attack = 'window.attacked = true'

/** Renders the HTML, and returns the element that contains it. */
function show(content: string): Element {
  const { container } = render(RichTextPreview, { props: { content, classes: 'small' } })
  // The selector also checks that the preview puts the `classes` it receives on the element with
  // the formatted text.
  const block = container.querySelector('.tiptap.small')
  if (!block) throw new Error('Nothing is shown')
  return block
}

test('RichTextPreview shows the HTML of the rich text editor unchanged', () => {
  // The comparison is by string, so even the order of attributes counts. The image address already
  // has the port 13159, which the preview uses for uploaded images, so it stays the same.
  const html = [
    '<h4 class="ant-typography">Steps</h4>',
    '<ol><li><p class="ant-typography"><strong>Sign</strong> in</p></li></ol>',
    '<p class="ant-typography"><a class="ant-typography" href="https://example.com/" target="_blank" rel="noopener noreferrer nofollow">Portal</a></p>',
    '<img src="http://localhost:13159/api/resource/file/download?fileId=7">',
    '<table style="min-width: 145px"><colgroup><col style="width: 120px"><col style="min-width: 25px"></colgroup>',
    '<tbody><tr class="ant-table-row"><td class="ant-table-cell" colspan="1" rowspan="1" colwidth="120">A</td>',
    '<td class="ant-table-cell" colspan="1" rowspan="1">B</td></tr></tbody></table>',
  ].join('')
  expect(show(html).innerHTML).toBe(html)
})

// Both addresses have the same outdated port and differ in the path. Only the download path gets
// the port 13159.
test.each([
  ['http://localhost:4711/api/resource/file/download?fileId=7', 'localhost:13159'],
  ['http://localhost:4711/logo.png', 'localhost:4711'],
])(
  'the preview replaces an outdated port only in URLs of uploaded images: %s is loaded from %s',
  (src, host) => {
    // If the image has no address, the empty string makes `new URL` throw, and the test fails.
    expect(new URL(show(`<img src="${src}">`).querySelector('img')?.src ?? '').host).toBe(host)
  },
)

// Some cases depend on how HTML is parsed. In the `math` and `noscript` cases, the handler is
// hidden in a `title`, and becomes an element only if the text is parsed differently a second
// time. `&#9;` is a tab, which browsers ignore inside a URL.
test.each([
  `<script>${attack}</script>`,
  `<img src="x" onerror="${attack}">`,
  `<svg><g onload="${attack}"></g><animate onbegin="${attack}" attributeName="x" dur="1s"></svg>`,
  `<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=${attack}&gt;">`,
  `<noscript><p title="</noscript><img src=x onerror='${attack}'>"></noscript>`,
  `<iframe srcdoc="<script>parent.${attack}</script>"></iframe>`,
  `<details open ontoggle="${attack}">x</details>`,
  `<input autofocus onfocus="${attack}">`,
  `<a href="javascript:${attack}">x</a>`,
  `<a href="java&#9;script:${attack}">x</a>`,
  `<a href="data:text/html,<script>${attack}</script>">x</a>`,
])('the preview runs no script from the HTML %s', async (content) => {
  const block = show(content)
  // A `javascript:` address runs only when the link is clicked.
  block.querySelector('a')?.click()
  // Handlers such as `onerror` and `ontoggle` run later, not during rendering.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(window.attacked).toBeUndefined()
  // The elements and attributes must be gone as well, so that the result doesn't depend on the
  // waiting time alone.
  expect(block.querySelector('script, svg, math, iframe, input, [href], [onerror]')).toBeNull()
})

test("HTML in the preview can't change the style of the page around the preview", async () => {
  // Any request to this address appears in the browser's list of loaded resources, where the test
  // searches for `tracker`.
  const tracker = `${location.origin}/tracker`
  const block = show(`
    <style>@import "${tracker}"; body { display: none }</style>
    <link rel="stylesheet" href="${tracker}">
    <base href="${tracker}">
    <p id="app" class="fixed inset-0 z-50" style="position: fixed; inset: 0; background: url(${tracker})">Over all</p>
    <table style="width: 9px; position: fixed" background="${tracker}"><tr><td>x</td></tr></table>
    <video poster="${tracker}" src="${tracker}"></video>
    <img srcset="${tracker}">
    <a href="/boot.html?code=401" target="_self">Sign in again</a>
  `)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(performance.getEntriesByType('resource').filter(({ name }) => name.includes('tracker'))).toEqual([])
  expect(getComputedStyle(document.body).display).toBe('block')
  // Only elements inside the block are searched, so its own classes don't matter. The relative
  // link loses its `href` too, because an allowed address needs a scheme.
  expect(block.querySelector('[style], [id], [class], [href]')).toBeNull()
  // The text itself must survive; only its attributes are removed.
  expect(block.textContent).toContain('Over all')
})

test('links in the preview open in a new window', () => {
  const link = show('<a href="https://example.com/" target="_top">x</a>').querySelector('a')
  expect(link).toHaveAttribute('target', '_blank')
  expect(link).toHaveAttribute('rel', expect.stringContaining('noopener'))
})
