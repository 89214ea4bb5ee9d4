/*
 * Describes the palette group for testing, reading, writing and listing files and folders. The
 * path and condition fields are created once and reused, so the rows can refer to the same keys
 * throughout. The two tests are blocks that contain other steps; the remaining actions are single
 * steps.
 */
import { t } from '../../base/language'
import type { AtomGroup } from '../../console/design/atom-catalogue'
import { atom, blockAtom, control, path, radio, result } from './define'

/**
 * Required, because `path` sets that unless told otherwise. Three actions share this object.
 */
const file = path('file_path', t('文件', 'File'), 'file')
/**
 * The kind `folder` makes the type `DIRPATH`, where the file field has `PATH`.
 */
const folder = path('folder_path', t('文件夹', 'Folder'), 'folder')
/**
 * The labels complete the row: `If the file @{file_path} @{exist_type}` ends in `exists` by
 * default, as that option comes first.
 */
const presence = radio('exist_type', t('条件', 'Condition'), {
  exist: t('存在', 'exists'),
  not_exist: t('不存在', 'does not exist'),
})

/**
 * `File.write_text` starts with `append`, the first option, so a new step keeps what the file
 * already contains until the user selects `replace`. Its content field comes straight from
 * `control` and isn't marked as required, which permits writing an empty text.
 */
export const fileAtoms: AtomGroup = {
  key: 'files',
  title: t('文件与文件夹', 'Files and folders'),
  icon: 'atom-folder',
  atoms: [
    blockAtom('File.file_exist', t('如果文件存在', 'If file exists'), {
      icon: 'atom-file',
      row: t('如果文件 @{file_path} @{exist_type}，则执行以下步骤', 'If the file @{file_path} @{exist_type}'),
      help: t(
        '根据文件是否存在，决定是否执行其中的步骤。',
        'Runs its steps depending on whether a file is there.',
      ),
      inputs: [file, presence],
    }),
    blockAtom('Folder.folder_exist', t('如果文件夹存在', 'If folder exists'), {
      icon: 'atom-folder',
      row: t(
        '如果文件夹 @{folder_path} @{exist_type}，则执行以下步骤',
        'If the folder @{folder_path} @{exist_type}',
      ),
      help: t(
        '根据文件夹是否存在，决定是否执行其中的步骤。',
        'Runs its steps depending on whether a folder is there.',
      ),
      inputs: [folder, presence],
    }),
    atom('File.read_text', t('读取文本文件', 'Read text file'), {
      icon: 'atom-file',
      row: t('读取 @{file_path}，保存到 @{content}', 'Read @{file_path}, as @{content}'),
      help: t('读取一个 UTF-8 文本文件的全部内容。', 'Reads the whole of a UTF-8 text file.'),
      inputs: [file],
      outputs: [result('content', t('内容', 'Content'))],
    }),
    atom('File.write_text', t('写入文本文件', 'Write text file'), {
      icon: 'atom-note',
      row: t('把文本写入 @{file_path}，@{write_mode}', 'Write text to @{file_path}, @{write_mode}'),
      help: t(
        '把文本写入文件；文件不存在时新建。',
        'Writes text to a file, which is created if it is not there.',
      ),
      inputs: [
        file,
        control('INPUT_VARIABLE_PYTHON_TEXTAREAMODAL', 'content', t('内容', 'Content')),
        radio('write_mode', t('写入方式', 'How to write'), {
          append: t('接在原有内容之后', 'after what is there'),
          replace: t('替换原有内容', 'replacing what is there'),
        }),
      ],
    }),
    atom('Folder.list_files', t('获取文件列表', 'List files'), {
      icon: 'folder-open',
      row: t(
        '列出 @{folder_path} 中的文件，保存到 @{files}',
        'List the files in @{folder_path}, as @{files}',
      ),
      help: t(
        '按名称顺序得到各文件的完整路径，不含子文件夹。',
        'Gives the full path of each file, in order of name, without sub-folders.',
      ),
      inputs: [folder],
      outputs: [result('files', t('文件列表', 'Files'), 'List')],
    }),
  ],
}
