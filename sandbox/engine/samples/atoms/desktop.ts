/*
 * Describes two palette groups: one for elements of desktop applications, one for the mouse, the
 * keyboard and images on the screen. Fields that several actions need are built once at the top
 * and placed in the input lists by reference. Both groups pass their finished definitions through
 * `realEngineOnly`, which extends the help text and keeps the other properties, so a block such as
 * `Window.exist` still has its `noAdvanced` flag afterwards.
 */
import { t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { atom, blockAtom, control, number, path, pick, radio, realEngineOnly, result, text } from './define'

/**
 * The same object stands in the input lists of five actions, so changing it in place for one of
 * them would change the others. Its key `pick` is what `@{pick}` refers to in their rows.
 */
const element = pick('pick', t('元素', 'Element'), 'ELEMENT', 'WinPick')
/**
 * Shared by the action that clicks an image and the block that tests for one. Both rows refer to
 * it as `@{image}`.
 */
const image = pick('image', t('图像', 'Image'), 'CV', 'IMGPick')
/**
 * The default is the number 0.95, not a string as `number` would make it. Sharing the field gives
 * clicking an image and testing for it the same starting value.
 */
const similarity = control('SLIDER', 'similarity', t('匹配程度', 'How exact'), {
  types: 'Float',
  default: 0.95,
})
/**
 * The first option of each field is its default, so a new step clicks once with the left button.
 * The labels are worded to fit into a sentence: `@{click_type} @{pick} with the @{click_button}
 * button` starts with `Click` and contains `left`.
 */
const howToClick = [
  radio('click_button', t('鼠标键', 'Button'), { left: t('左键', 'left'), right: t('右键', 'right') }),
  radio('click_type', t('方式', 'How'), {
    click: t('单击', 'Click'),
    double_click: t('双击', 'Double-click'),
  }),
]

/**
 * `Window.exist` makes its own field instead of using `element`, because it picks a `WINDOW` and
 * not an `ELEMENT`. The key is `pick` in both cases. It is a `blockAtom`, since other steps go
 * inside it, while the remaining actions here are single steps.
 */
export const desktopAtoms: AtomGroup = {
  key: 'desktop',
  title: t('桌面软件', 'Desktop applications'),
  icon: 'atom-window',
  atoms: [
    atom('WinEle.click_element', t('点击元素（桌面）', 'Click in application'), {
      icon: 'atom-click',
      row: t(
        '用 @{click_button} @{click_type} @{pick}',
        '@{click_type} @{pick} with the @{click_button} button',
      ),
      help: t('点击软件窗口中的按钮或其他元素。', 'Clicks a button or any other element of an application.'),
      inputs: [element, ...howToClick],
    }),
    atom('WinEle.input_text_element', t('填写输入框（桌面）', 'Type in application'), {
      icon: 'atom-input',
      row: t('在 @{pick} 中输入 @{text}', 'Type @{text} into @{pick}'),
      help: t('在软件的输入框中填写内容。', 'Fills in a field of an application.'),
      inputs: [element, text('text', t('内容', 'Text'))],
    }),
    atom('WinEle.get_element_text', t('获取元素文字（桌面）', 'Read from application'), {
      icon: 'atom-text',
      row: t('获取 @{pick} 的文字，保存到 @{content}', 'Read the text of @{pick}, as @{content}'),
      help: t('读取软件中一个元素显示的文字。', 'Reads the text that an element of an application shows.'),
      inputs: [element],
      outputs: [result('content', t('文字', 'Text'))],
    }),
    atom('WinEle.hover_element', t('鼠标悬停（桌面）', 'Hover in application'), {
      icon: 'atom-hover',
      row: t('把鼠标移到 @{pick} 上', 'Move the pointer over @{pick}'),
      help: t('把鼠标停在软件的一个元素上。', 'Rests the pointer on an element of an application.'),
      inputs: [element],
    }),
    atom('WinEle.screenshot_element', t('元素截图（桌面）', 'Picture from application'), {
      icon: 'atom-screenshot',
      row: t('把 @{pick} 的截图保存到 @{folder}', 'Save a picture of @{pick} in @{folder}'),
      help: t('把元素的样子保存为图片文件。', 'Saves what an element looks like as an image file.'),
      inputs: [element, path('folder', t('文件夹', 'Folder'), 'folder')],
    }),
    blockAtom('Window.exist', t('如果窗口存在', 'If window is open'), {
      icon: 'atom-window',
      row: t('如果窗口 @{pick} 已打开，则执行以下步骤', 'If the window @{pick} is open'),
      help: t('窗口已打开时才执行其中的步骤。', 'Runs its steps only when the window is open.'),
      inputs: [pick('pick', t('窗口', 'Window'), 'WINDOW', 'WinPick')],
    }),
  ].map(realEngineOnly),
}

/**
 * `Mouse.click` uses `howToClick` itself as its input list, without copying it, so adding to that
 * array would also alter this action. In `Mouse.move`, `types: 'Int'` replaces the `Float` that
 * `number` sets, because details are applied last; the defaults are the strings `'0'`, which stand
 * for the top left corner.
 */
export const screenAtoms: AtomGroup = {
  key: 'screen',
  title: t('鼠标、键盘与图像', 'Mouse, keys and images'),
  icon: 'atom-mouse',
  atoms: [
    atom('Mouse.click', t('鼠标点击', 'Mouse click'), {
      icon: 'atom-click',
      row: t(
        '在鼠标所在的位置用 @{click_button} @{click_type}',
        '@{click_type} with the @{click_button} button where the pointer is',
      ),
      help: t('在鼠标当前的位置点击。', 'Clicks where the pointer is.'),
      inputs: howToClick,
    }),
    atom('Mouse.move', t('移动鼠标', 'Move mouse'), {
      icon: 'atom-mouse',
      row: t('把鼠标移到 @{position_x}，@{position_y}', 'Move the pointer to @{position_x}, @{position_y}'),
      help: t(
        '把鼠标移到屏幕上的一点，从左上角算起。',
        'Moves the pointer to a point of the screen, counted from the top left.',
      ),
      inputs: [
        control('MOUSEPOSITION', 'get_position', t('屏幕位置', 'Point on the screen')),
        number('position_x', t('横坐标', 'From the left'), 0, { types: 'Int' }),
        number('position_y', t('纵坐标', 'From the top'), 0, { types: 'Int' }),
      ],
    }),
    atom('Keyboard.hotkey', t('按快捷键', 'Press keys'), {
      icon: 'atom-keyboard',
      row: t('按下 @{keys}', 'Press @{keys}'),
      help: t('在当前窗口中按下一组键。', 'Presses a combination of keys in the active window.'),
      inputs: [control('KEYBOARD', 'keys', t('按键', 'Key combination'), { default: [], required: true })],
    }),
    atom('CV.click_image', t('点击图像', 'Click image'), {
      icon: 'atom-image',
      row: t('在屏幕上找到 @{image} 并点击', 'Find @{image} on the screen and click it'),
      help: t('拾取不到元素时，按图像的样子来点击。', 'Clicks by looks, where no element can be picked.'),
      inputs: [
        image,
        similarity,
        control('GRID', 'spot', t('点击图像的哪里', 'Where to click it'), { types: 'Int', default: 5 }),
      ],
    }),
    blockAtom('CV.is_image_exist', t('如果图像存在', 'If image is on screen'), {
      icon: 'atom-image',
      row: t('如果屏幕上有 @{image}，则执行以下步骤', 'If @{image} is on the screen'),
      help: t(
        '屏幕上找得到这个图像时才执行其中的步骤。',
        'Runs its steps only when the image is found on the screen.',
      ),
      inputs: [image, similarity],
    }),
  ].map(realEngineOnly),
}
