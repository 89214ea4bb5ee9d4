/*
 * Describes the actions on web pages: opening and closing a page, working with one element, and
 * going through many elements or rows. `browser_open` yields a `Browser` variable, which the other
 * actions accept in the shared field `page`. Actions on an element add the picked element and, in
 * most cases, a waiting time. Options of `radio` and `select` consist of a key and a label, and
 * the labels are worded to fit into the `row` sentence.
 */
import { t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { PRACTICE_SITE } from '../../local/picker/practice-site'
import {
  atom,
  blockAtom,
  checkbox,
  control,
  number,
  optional,
  path,
  pick,
  radio,
  result,
  select,
  text,
} from './define'

/**
 * Every action of the group except `browser_open` has this field, so an edit here affects them
 * all. It is optional because the page can follow from the element, or else from the page opened
 * last. `js_run` and `browser_close` have no element, so for them an empty field can only mean the
 * latter. Their `row` texts call this "the current page".
 */
const page = optional('browser_obj', t('网页', 'Web page'), {
  types: 'Browser',
  tip: t(
    '不填表示拾取元素的网页，或最近打开的网页',
    'Empty means the page of the element, or the one opened last',
  ),
})
/**
 * Shared by the actions that work with one element and by the loop, which takes it as the pattern
 * for similar ones. `data_batch` has a pick field of its own with the kind `BATCH`, because it
 * takes a whole table or list. The `row` texts contain the key `element_data`, so a new key would
 * have to be entered there as well.
 */
const element = pick('element_data', t('元素', 'Element'), 'ELEMENT', 'WebPick')
/**
 * The level decides where the value is saved: `node` in the flow builder puts inputs with a level
 * into `advanced` and the others into `inputList`. `wait_element` spreads this field into a new
 * object and sets the level to `undefined`, because there the time is a main setting and part of
 * the `row` sentence. The copy leaves the other actions as they are.
 */
const elementTimeout = number(
  'element_timeout',
  t('最多等待元素几秒', 'Seconds to wait for the element'),
  10,
  {
    level: 'advanced',
  },
)

/**
 * Some fields depend on others. `attribute_name` has a `when` condition and matters only if
 * `get_type` is `getAttribute`. The loop returns `similar` as a `WebPick`, the type that the
 * element field has too, so the steps inside can work on the current element. `data_batch` writes
 * to the data table by default and adds its rows at the end: with 3 rows there and 10 scraped, the
 * new ones become rows 4 to 13. `wait_element` reports a timeout through the Bool `in_time`, so a
 * flow should test that result before it relies on the element.
 */
export const webAtoms: AtomGroup = {
  key: 'web',
  title: t('网页', 'Web pages'),
  icon: 'atom-browser',
  atoms: [
    atom('BrowserSoftware.browser_open', t('打开网页', 'Open web page'), {
      icon: 'atom-browser',
      row: t('打开 @{url:网址}，保存到 @{web_page}', 'Open @{url:an address}, as @{web_page}'),
      help: t(
        '在浏览器中打开一个网址，等它加载完毕。',
        'Opens an address in the browser and waits until it has loaded.',
      ),
      inputs: [text('url', t('网址', 'Address'), { types: 'URL', default: PRACTICE_SITE })],
      outputs: [result('web_page', t('网页', 'Web page'), 'Browser')],
    }),
    atom('BrowserElement.click', t('点击元素（网页）', 'Click on page'), {
      icon: 'click-element-web',
      row: t('@{button_type} @{element_data}', '@{button_type} @{element_data}'),
      help: t(
        '点击网页上的按钮、链接或其他元素。',
        'Clicks a button, a link or any other element of a page.',
      ),
      inputs: [
        page,
        element,
        radio('button_type', t('方式', 'How'), {
          click: t('单击', 'Click'),
          dbclick: t('双击', 'Double-click'),
          right: t('右击', 'Right-click'),
        }),
        elementTimeout,
      ],
    }),
    atom('BrowserElement.input', t('填写输入框（网页）', 'Type on page'), {
      icon: 'fill-input-web',
      row: t('在 @{element_data} 中输入 @{fill_input}', 'Type @{fill_input} into @{element_data}'),
      help: t('在网页的输入框中填写内容。', 'Fills in a field of a page.'),
      inputs: [
        page,
        element,
        text('fill_input', t('内容', 'Text')),
        checkbox('append', t('保留原有内容', 'Keep what is there')),
        elementTimeout,
      ],
    }),
    atom('BrowserElement.hover_over', t('鼠标悬停（网页）', 'Hover on page'), {
      icon: 'mouse-move-web',
      row: t('把鼠标移到 @{element_data} 上', 'Move the pointer over @{element_data}'),
      help: t(
        '把鼠标停在元素上，例如用来展开菜单。',
        'Rests the pointer on an element, for instance to open a menu.',
      ),
      inputs: [page, element, elementTimeout],
    }),
    atom('BrowserElement.element_operation', t('获取元素信息（网页）', 'Read from page'), {
      icon: 'get-element-text-web',
      row: t(
        '获取 @{element_data} 的 @{get_type}，保存到 @{content}',
        'Read the @{get_type} of @{element_data}, as @{content}',
      ),
      help: t(
        '读取元素的文字、源代码、链接或某个属性。',
        'Reads the text, the source, the link or an attribute of an element.',
      ),
      inputs: [
        page,
        element,
        select('get_type', t('获取什么', 'What to read'), {
          getText: t('文字', 'text'),
          getHtml: t('源代码', 'source'),
          getLink: t('链接地址', 'link'),
          getAttribute: t('属性', 'attribute'),
        }),
        text('attribute_name', t('属性名', 'Attribute name'), { when: ['get_type', 'getAttribute'] }),
        elementTimeout,
      ],
      outputs: [result('content', t('内容', 'Content'))],
    }),
    atom('BrowserElement.wait_element', t('等待元素（网页）', 'Wait for element'), {
      icon: 'wait-element-web',
      row: t(
        '等待 @{element_data} @{ele_status}，最多 @{element_timeout} 秒',
        'Wait up to @{element_timeout} seconds until @{element_data} @{ele_status}',
      ),
      help: t(
        '等到元素出现或消失。结果表示是否及时等到。',
        'Waits until an element appears or disappears. The result says whether it did in time.',
      ),
      inputs: [
        page,
        element,
        radio('ele_status', t('等到', 'Until it'), { y: t('出现', 'appears'), n: t('消失', 'disappears') }),
        { ...elementTimeout, level: undefined },
      ],
      outputs: [result('in_time', t('是否等到', 'In time'), 'Bool')],
    }),
    atom('BrowserElement.screenshot', t('元素截图（网页）', 'Picture of element'), {
      icon: 'pick-element-screenshot-web',
      row: t('把 @{element_data} 的截图保存到 @{folder}', 'Save a picture of @{element_data} in @{folder}'),
      help: t('把元素的样子保存为图片文件。', 'Saves what an element looks like as an image file.'),
      inputs: [page, element, path('folder', t('文件夹', 'Folder'), 'folder'), elementTimeout],
      outputs: [result('picture', t('图片路径', 'Path of the picture'), 'PATH')],
    }),
    blockAtom('BrowserElement.loop_similar', t('循环相似元素（网页）', 'For each similar element'), {
      icon: 'atom-loop',
      row: t(
        '依次取出与 @{element_data} 相似的元素，保存到 @{similar}',
        'For each element like @{element_data}, as @{similar}',
      ),
      help: t(
        '对列表中的每一条、每一张卡片执行一遍其中的步骤。',
        'Runs its steps once for each entry of a list, or each card.',
      ),
      inputs: [page, element],
      outputs: [
        result('similar', t('当前元素', 'Current element'), 'WebPick'),
        result('position', t('第几个', 'Its position'), 'Int'),
      ],
    }),
    atom('BrowserElement.data_batch', t('数据抓取（网页）', 'Scrape data'), {
      icon: 'atom-extract',
      row: t('抓取 @{batch_data}，保存到 @{rows}', 'Scrape @{batch_data}, as @{rows}'),
      help: t(
        '把网页上的表格或列表整个取下来。写入数据表格时接在已有的行之后。',
        'Takes a whole table or list from a page. In the data table its rows go beneath those that are there.',
      ),
      inputs: [
        page,
        pick('batch_data', t('抓取对象', 'What to scrape'), 'BATCH', 'WebPick'),
        checkbox('to_data_table', t('同时写入数据表格', 'Also write it to the data table'), {
          default: true,
        }),
        elementTimeout,
      ],
      outputs: [result('rows', t('各行数据', 'Rows'), 'List')],
    }),
    atom('BrowserScript.js_run', t('运行网页脚本', 'Run script on page'), {
      icon: 'code',
      row: t(
        '在 @{browser_obj:当前网页} 中运行脚本，结果保存到 @{returned}',
        'Run a script in @{browser_obj:the current page}; keep its result as @{returned}',
      ),
      help: t(
        '在网页中运行一段 JavaScript，参数按名称传入。',
        'Runs JavaScript in a page, with the parameters under their names.',
      ),
      inputs: [
        page,
        control('INPUT_TEXTAREAMODAL', 'script', t('脚本', 'Script'), { required: true }),
        control('SCRIPTPARAMS', 'params', t('参数', 'Parameters')),
      ],
      outputs: [result('returned', t('结果', 'Result'), 'Any')],
    }),
    atom('BrowserSoftware.browser_close', t('关闭网页', 'Close web page'), {
      icon: 'atom-tab',
      row: t('关闭 @{browser_obj:当前网页}', 'Close @{browser_obj:the current page}'),
      help: t('关闭由“打开网页”打开的网页。', 'Closes a page that Open web page has opened.'),
      inputs: [page],
    }),
  ],
}
