/**
 * Address of a web page on which users can try out robots. The page exists only in the sandbox's browser. The
 * address contains no port, so stored elements and flows that contain it still work after a restart.
 */
export const PRACTICE_SITE = 'https://practice.quorvix.test/'

/**
 * The cells are in the order of the table's header. Some customers occur twice, so only the order
 * number identifies a row.
 */
const orders = [
  ['A-1001', '东方贸易', '1280.50', '2026-01-05 09:30'],
  ['A-1002', '北山科技', '960.00', '2026-01-12 14:05'],
  ['A-1003', '东方贸易', '2400.00', '2026-01-20 11:45'],
  ['A-1004', '南湖物流', '315.80', '2026-02-02 16:20'],
  ['A-1005', '西岭食品', '1000.00', '2026-02-09 10:00'],
  ['A-1006', '北山科技', '78.00', '2026-02-17 08:15'],
]

/**
 * The last value is a colour without `#`. It becomes part of the picture's address, so it needs
 * exactly six lowercase hexadecimal digits, or `getPracticeFile` answers with 404.
 */
const products = [
  ['台灯 Lamp', '129.00', 'f59e0b'],
  ['键盘 Keyboard', '349.00', '3b82f6'],
  ['水杯 Mug', '39.90', '10b981'],
  ['背包 Backpack', '259.00', 'a855f7'],
]

/**
 * Cells are inserted as HTML without escaping. For example, `row('td', ['a', 'b'])` returns
 * `<tr><td>a</td><td>b</td></tr>`.
 */
const row = (tag: string, cells: string[]) =>
  `<tr>${cells.map((cell) => `<${tag}>${cell}</${tag}>`).join('')}</tr>`

/**
 * `index` starts at 0 but the links at 1, so the first card links to `#product-1`. Such a link
 * changes only the part of the address after `#`, so `tabAt` still finds the tab.
 */
const card = ([name, price, colour]: string[], index: number) => `<div class="card">
  <img src="/picture/${colour}.svg" alt="" width="40" height="40">
  <h3><a href="#product-${index + 1}">${name}</a></h3><p class="price">¥ ${price}</p></div>`

const head = `<!doctype html><meta charset="utf-8"><title>练习网站 Practice site</title><style>
  body { font: 14px/1.5 system-ui, sans-serif; color: #1f2937; background: #f3f4f6; margin: 0 }
  main { display: grid; grid-template-columns: 1fr 1fr; gap: 12px; max-width: 980px; padding: 0 16px 56px }
  section { background: #fff; border-radius: 8px; padding: 12px 16px }
  h1 { font-size: 20px; margin: 16px } h2 { font-size: 15px; margin: 0 0 8px } h3, p { font-size: 14px; margin: 4px 0 }
  input, select, button { font: inherit; padding: 4px 10px } label { display: block; margin-bottom: 8px }
  table { border-collapse: collapse; width: 100% } th, td { border: 1px solid #d1d5db; padding: 2px 8px; text-align: left }
  .wide { grid-column: span 2 } .cards { display: flex; gap: 12px } iframe { border: 1px solid #d1d5db; width: 100%; height: 60px }
  .card { flex: 1; border: 1px solid #d1d5db; border-radius: 8px; padding: 10px }
</style>`

/**
 * The script reaches the form and the message through their ids, `order` and `sent`, which
 * browsers offer as global variables, so the ids can't be renamed alone. Submitting doesn't load a
 * new page: with the name Li and the city 上海, the message ends with "Li, 上海". The shadow root has
 * to be open, because `composedPath` would otherwise hide the button inside it from the picker.
 */
const home = `${head}<body><h1>练习网站 Practice site</h1><main>
<section><h2>表单 Form</h2><form id="order">
  <label>姓名 Name <input id="name" name="customer" autocomplete="off"></label>
  <label>城市 City <select id="city" name="city"><option>北京</option><option>上海</option><option>广州</option></select></label>
  <button id="send">提交 Send</button></form><p id="sent" role="status" hidden></p></section>
<section><h2>表格 Table</h2><table id="orders"><thead>${row('th', ['订单号', '客户', '金额', '日期'])}</thead>
  <tbody>${orders.map((cells) => row('td', cells)).join('')}</tbody></table></section>
<section class="wide"><h2>相似元素 Similar cards</h2><div class="cards">${products.map(card).join('')}</div></section>
<section><h2>内嵌页面 Frame</h2><iframe src="/frame" title="Frame"></iframe></section>
<section><h2>影子节点 Shadow root</h2><practice-counter></practice-counter></section></main>
<script>
  order.onsubmit = (event) => {
    event.preventDefault()
    sent.textContent = '已提交 Sent: ' + [...new FormData(order).values()].join(', ')
    sent.hidden = false
  }
  const shadow = document.querySelector('practice-counter').attachShadow({ mode: 'open' })
  shadow.innerHTML = '<button style="font: inherit; padding: 4px 10px">加一 Add one</button> <output>0</output>'
  shadow.firstChild.onclick = () => shadow.lastChild.value++
</script>`

/**
 * The button's handler also relies on the ids `note` and `kept` as global variables.
 */
const frame = `${head}<body style="padding: 12px"><input id="note" placeholder="备注 Note">
<button id="keep" onclick="kept.value = note.value">保存 Keep</button> <output id="kept"></output>`

/**
 * Answers every request of the sandbox's browser below `PRACTICE_SITE`, so no web server is
 * needed. The address has to be absolute, because `new URL` throws otherwise.
 */
export function getPracticeFile(address: string): { contentType: string; status?: number; body: string } {
  // Only the path selects the file, so `/?page=2` still returns the home page.
  const { pathname } = new URL(address)
  // `/picture/f59e0b.svg` yields `f59e0b`. Any other form, such as one with capital letters,
  // yields undefined and ends as 404 below. As only hexadecimal digits match, the colour can be
  // put into the SVG without escaping.
  const colour = /^\/picture\/([0-9a-f]{6})\.svg$/.exec(pathname)?.[1]
  if (colour) {
    const body = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><circle cx="1" cy="1" r="1" fill="#${colour}"/></svg>`
    // Without a status, Playwright answers with 200.
    return { contentType: 'image/svg+xml', body }
  }
  // A path begins with `/`, so it can't match a property that the object inherits, such as
  // `constructor`. Unknown paths give undefined.
  const body = { '/': home, '/frame': frame }[pathname]
  return { contentType: 'text/html', status: body ? 200 : 404, body: body ?? 'Not found' }
}
