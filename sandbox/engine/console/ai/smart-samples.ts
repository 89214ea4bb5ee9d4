/*
 * Creates the sample answers for smart components: Python code that adds up amounts, a repaired
 * version of this code, or code that lists the elements of the question. It also creates the
 * sample of an improved question. The first version of the sum deliberately fails on amounts with
 * units, so that a user can try the repair. Texts and documentation exist in two languages, and
 * the language of the request selects one.
 */
import { type Language, t } from '../../base/language'
import { type Arguments, createInvalidRequestError } from '../../http/arguments'
import { SAMPLE_NOTE, type CreateSampleAnswer } from './sample-answer'

/**
 * The tag after the backticks tells what the block contains: `smart_code` for a component,
 * `new_prompt` for an improved question.
 */
const fenced = (tag: string, text: string) => `\`\`\`${tag}\n${text}\n\`\`\``

/**
 * This text becomes the docstring of the Python function. Its indentation has to match the
 * function body, into which it's inserted unchanged.
 */
const SUM_DOCUMENTATION = t(
  `金额合计（示例）

    合计 @{amounts}，结果保存到 @{total}

    inputs:
        amounts: 金额，用逗号分隔
    outputs:
        total (float): 合计`,
  `Sum of amounts (sample)

    Add up @{amounts} and keep the sum in @{total}

    inputs:
        amounts: Amounts, parted by commas
    outputs:
        total (float): Sum`,
)

/**
 * Python's `float` ignores spaces, so "12.5, 30, 7.5" adds up to 50.0. For "12元, 30元", it raises
 * an error at "12元".
 */
const STRICT_READING = 'numbers = [float(part) for part in str(amounts).split(",")]'
/**
 * Finds the numbers and skips everything else, so "12元, 30元" adds up to 42.0. `String.raw` keeps
 * the backslashes for Python. This line needs `import re`, which the repair puts before the
 * function.
 */
const LENIENT_READING = String.raw`numbers = [float(part) for part in re.findall(r"-?\d+(?:\.\d+)?", str(amounts))]`

/**
 * In the `print` line, `{total}` has no dollar sign, so it remains in the code for Python's
 * f-string to fill in.
 */
const sumCode = (language: Language, reading: string) => `def add_up(amounts: str = "12.5, 30, 7.5"):
    """${SUM_DOCUMENTATION[language]}
    """
    ${reading}
    total = sum(numbers)
    print(f"${t('合计：', 'Sum: ')[language]}{total}")
    return total`

const LIST_DOCUMENTATION = t(
  `列出元素（示例）

    列出问题里的元素，结果保存到 @{names}

    outputs:
        names (list): 元素名称`,
  `List the elements (sample)

    List the elements of the question and keep them in @{names}

    outputs:
        names (list): Element names`,
)

function listCode(language: Language, elements: Arguments[]): string {
  // A JSON list of two texts is also a valid Python list, and JSON escapes any quotes in names and
  // paths, so they can't end the Python text early.
  const pairs = elements.map(
    (element) => `    ${JSON.stringify([element.optionalText('name'), element.optionalText('xpath')])},\n`,
  )
  // A backtick in an element's name would end the code block of the answer, so write its character code
  // instead.
  return `ELEMENTS = [\n${pairs.join('').replaceAll('`', '\\x60')}]


def list_elements():
    """${LIST_DOCUMENTATION[language]}
    """
    for name, xpath in ELEMENTS:
        print(name, xpath)
    return [name for name, xpath in ELEMENTS]`
}

const SUM_TEXT = t(
  '无论问什么，示例组件都是**合计用逗号分隔的金额**。填入“12元, 30元”再运行，可以试试一键修复。',
  'Whatever you ask, the sample component **adds up amounts** that are parted by commas. Run it on "12 yuan, 30 yuan" to try the one-click fix.',
)
const REPAIR_TEXT = t(
  '无论什么错误，示例修复都是金额合计组件，它现在会**跳过数字以外的文字**。',
  'Whatever the error, the sample repair is the sum of amounts, which now **skips all that is no number**.',
)
const LIST_TEXT = t(
  '示例组件只**列出问题里的元素**和它们的位置，不会操作网页。',
  'The sample component only **lists the elements of your question** with their places. It does nothing on the page.',
)

export const createSmartComponentAnswer: CreateSampleAnswer = (question, language) => {
  const answer = (text: string, code: string) =>
    [SAMPLE_NOTE[language], text, fenced('smart_code', code)].join('\n\n')
  // A repair takes precedence over the scene, so even a repair for a web page returns the sum of
  // amounts.
  if (question.isTrue('needFix')) {
    if (!question.text('user').startsWith('修复')) {
      throw createInvalidRequestError('A repair begins with "修复".')
    }
    return answer(REPAIR_TEXT[language], `import re\n\n\n${sumCode(language, LENIENT_READING)}`)
  }
  if (question.text('sceneCode') === 'smart_web_auto') {
    return answer(LIST_TEXT[language], listCode(language, question.records('elements')))
  }
  return answer(SUM_TEXT[language], sumCode(language, STRICT_READING))
}

/**
 * Imitates a language model that improves the user's question: returns the question with a placeholder, in
 * which the user has to describe the inputs and outputs.
 */
export const improveQuestion: CreateSampleAnswer = (question, language) => {
  // Only words in backticks that are names of elements get braces. With an element named "Button",
  // `Button` becomes `{Button}`, while `Other` remains as it is.
  const names = new Set(question.records('elements').map((element) => element.optionalText('name')))
  const marked = question
    .text('user')
    .replace(/`([^`]+)`/g, (word, name: string) => (names.has(name) ? `\`{${name}}\`` : word))
  const gap = t('沙箱示例：请在这里写明输入和输出', "The sandbox's sample: name the inputs and outputs here")
  return `${SAMPLE_NOTE[language]}\n\n${fenced('new_prompt', `${marked} \`[${gap[language]}]\``)}`
}
