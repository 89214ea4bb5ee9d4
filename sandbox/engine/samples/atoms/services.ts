/*
 * Describes the actions that rely on services outside the flow itself: AI, mail, and the resources
 * that a workspace shares. The code holds descriptions only, and each group is a plain object with
 * a key, a title and its atoms. The groups differ in their use of `realEngineOnly`: the AI group
 * wraps two atoms one by one, the mail group wraps its whole list, and the sharing group wraps
 * none. A new atom therefore needs a decision on this, except in the mail group.
 */
import { t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { atom, checkbox, control, number, optional, path, realEngineOnly, result, text } from './define'

/**
 * These become the `options` of the field `custom_factors`. They are bare translated texts without
 * keys of their own, unlike the options of `radio` and `select` in the web actions, where a key
 * stands beside each text.
 */
const contractElements = [
  t('合同名称', 'Title'),
  t('甲方', 'First party'),
  t('乙方', 'Second party'),
  t('合同金额', 'Amount'),
  t('签订日期', 'Date of signing'),
]

/**
 * The chat stays outside `realEngineOnly`, while the two atoms after it are each wrapped. Its file
 * is marked as not required, so a chat can also start without one, and the turns are limited to 20
 * unless the user changes this. In the contract action, the `contract_validate` button sits among
 * the inputs, so `node` in the flow builder treats it as a field and saves an entry for it like
 * the others.
 */
export const aiAtoms: AtomGroup = {
  key: 'ai',
  title: t('人工智能', 'AI'),
  icon: 'atom-ai',
  atoms: [
    atom('ChatAI.chat', t('多轮对话', 'Ask in the chat window'), {
      icon: 'atom-chat',
      row: t(
        '打开对话窗口 @{title}，选中的对话保存到 @{chat}',
        'Open the chat @{title}; keep the chosen turns as @{chat}',
      ),
      help: t(
        '让用户与模型对话，并选出要交给应用的问答。不保存就关闭得到空列表。',
        'Lets the user talk with the model and choose the turns to hand to the robot. Closing without saving gives an empty list.',
      ),
      inputs: [
        optional('title', t('窗口标题', 'Window title'), { default: t('智能问答', 'AI chat') }),
        number('max_turns', t('最多几轮', 'Turns at most'), 20, { types: 'Int' }),
        path('file_path', t('针对哪个文件提问', 'File to ask about'), 'file', { required: false }),
      ],
      outputs: [result('chat', t('选中的对话', 'Chosen turns'), 'List')],
    }),
    realEngineOnly(
      atom('ContractAI.get_factors', t('合同要素抽取', 'Read a contract'), {
        icon: 'atom-ocr',
        row: t(
          '从合同 @{contract_path} 中抽取要素，保存到 @{factors}',
          'Extract details from the contract @{contract_path}, as @{factors}',
        ),
        help: t(
          '从合同中找出甲乙双方、金额等内容。',
          'Finds the parties, the amount and other details in a contract.',
        ),
        inputs: [
          path('contract_path', t('合同文件', 'Contract'), 'file'),
          control('FACTORELEMENT', 'custom_factors', t('要抽取的要素', 'What to extract'), {
            required: true,
            params: { code: 3, options: contractElements },
          }),
          control('MODALBUTTON', 'contract_validate', t('效果验证', 'Try it'), {
            params: { loading: false },
          }),
        ],
        outputs: [result('factors', t('抽取结果', 'Details'), 'Dict')],
      }),
    ),
    realEngineOnly(
      atom('Agent.call_workflow', t('调用智能体工作流', 'Call agent workflow'), {
        icon: 'atom-ai',
        row: t('调用智能体工作流，结果保存到 @{reply}', 'Call an agent workflow; keep its reply as @{reply}'),
        help: t('把内容交给智能体平台上的工作流处理。', 'Hands work to a workflow on the agent platform.'),
        inputs: [control('AIWORKFLOW', 'workflow', t('工作流', 'Workflow'), { types: 'Dict' })],
        outputs: [result('reply', t('结果', 'Reply'), 'Any')],
      }),
    ),
  ],
}

/**
 * The `map` at the end wraps every atom of the list, including those added later. It also hands
 * the index and the array to `realEngineOnly`, so that function must not gain a second parameter
 * with a meaning of its own. The default of `content` is already in the saved format, a list of
 * pieces with a type and a value, and equals what `pieces('')` returns. Sending has no outputs, so
 * nothing later in a flow can refer to a result of it.
 */
export const mailAtoms: AtomGroup = {
  key: 'mail',
  title: t('邮件', 'Mail'),
  icon: 'atom-mail',
  atoms: [
    atom('Email.send_email', t('发送邮件', 'Send mail'), {
      icon: 'atom-mail',
      row: t('给 @{receiver} 发送邮件 @{subject}', 'Send the mail @{subject} to @{receiver}'),
      help: t('发送一封邮件，可以带附件。', 'Sends a mail, with attachments if you like.'),
      inputs: [
        text('receiver', t('收件人', 'Recipient')),
        text('subject', t('主题', 'Subject')),
        checkbox('is_html', t('正文带格式（HTML）', 'Formatted text (HTML)')),
        control('CONTENTPASTE', 'content', t('正文', 'Text'), { default: [{ type: 'other', value: '' }] }),
        control('MODALBUTTON', 'replace_table', t('替换正文中的文字', 'Replace words in the text')),
        path('attachments', t('附件', 'Attachments'), 'files', { required: false }),
      ],
    }),
  ].map(realEngineOnly),
}

/**
 * The result types matter to the steps that follow. A shared variable arrives as a `Dict`, so its
 * values are read by name; a download gives a `PATH`; and a credential gives a `Password` instead
 * of a `Str`, a type that `variableTypes` lists without a sample value or ready-made expressions.
 * The `credential` select starts with empty `options` and names its kind in `filters`, the same
 * pattern as the selects for sub-processes and Python modules.
 */
export const sharedAtoms: AtomGroup = {
  key: 'shared',
  title: t('共享资源与凭据', 'Sharing and credentials'),
  icon: 'atom-database',
  atoms: [
    atom('Enterprise.get_shared_variable', t('获取共享变量', 'Get shared variable'), {
      icon: 'atom-database',
      row: t(
        '获取共享变量 @{shared_variable}，保存到 @{shared}',
        'Get the shared variable @{shared_variable}, as @{shared}',
      ),
      help: t(
        '读取本空间共用的一组值，得到字典。',
        'Reads a set of values that the workspace shares, as a dictionary.',
      ),
      inputs: [
        control('REMOTEPARAMS', 'shared_variable', t('共享变量', 'Shared variable'), { required: true }),
      ],
      outputs: [result('shared', t('内容', 'Values'), 'Dict')],
    }),
    atom('Enterprise.download_shared_file', t('下载共享文件', 'Download shared file'), {
      icon: 'atom-download',
      row: t(
        '把共享文件 @{shared_file} 下载到 @{folder_path}',
        'Download the shared file @{shared_file} to @{folder_path}',
      ),
      help: t(
        '把共享文件夹中的文件复制到本机，替换同名文件。',
        'Copies a file of the shared folder to this computer, replacing one of the same name.',
      ),
      inputs: [
        control('REMOTEFOLDERS', 'shared_file', t('共享文件', 'Shared file'), {
          required: true,
          default: [],
        }),
        path('folder_path', t('文件夹', 'Folder'), 'folder'),
      ],
      outputs: [result('downloaded', t('文件路径', 'Path of the file'), 'PATH')],
    }),
    atom('Enterprise.get_credential', t('获取凭据', 'Get credential'), {
      icon: 'atom-password',
      row: t(
        '获取凭据 @{credential} 的密码，保存到 @{password}',
        'Get the password of @{credential}, as @{password}',
      ),
      help: t(
        '取出设置中保存的密码，不必把它写在流程里。日志中不会显示它。',
        'Fetches a password kept in the settings, so that it need not stand in the flow. The log hides it.',
      ),
      inputs: [
        control('SELECT', 'credential', t('凭据', 'Credential'), {
          required: true,
          options: [],
          params: { filters: ['credential'] },
        }),
      ],
      outputs: [result('password', t('密码', 'Password'), 'Password')],
    }),
  ],
}
