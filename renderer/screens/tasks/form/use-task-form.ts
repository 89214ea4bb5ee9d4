import { getTaskInfo, insertTask, isNameCopy, updateTask, type TaskRobotEntry } from '@/api/console/tasks'
import { parseJson } from '@/foundation/helpers/parse-json'
import { useLoadedData } from '@/foundation/helpers/use-loaded-data'
import { t } from '@/foundation/i18n/i18n'
import { isPassword } from '@/screens/robots/parameters/parameter-lists'
import { message, Secret, type FormInstance, type Rule } from '@/ui'
import { mapValues } from 'es-toolkit'
import { computed, reactive, toRefs, watch, type ShallowRef } from 'vue'
import { validateTaskForm } from './validate-task-form'
import { buildTaskRecord, createEmptyTaskForm, convertTaskToFormValues } from './task-form'
import { createTriggerForm } from './trigger-forms'

function includesPassword({ paramJson }: TaskRobotEntry): boolean {
  const parameters = parseJson(paramJson)
  return Array.isArray(parameters) && parameters.some(isPassword)
}

async function getNameError(name: string): Promise<string> {
  try {
    return (await isNameCopy({ name })) ? t('taskRuleRequire.taskNameDuplicate') : ''
  } catch {
    return t('taskForm.nameUnchecked')
  }
}

/**
 * Manages the form in which the user edits a task, and its validation. If `taskId` is empty, a new task is
 * created.
 */
export function useTaskForm(taskId: string, formRef: Readonly<ShallowRef<FormInstance | null>>) {
  const isEdit = taskId !== ''
  const form = reactive(createEmptyTaskForm())

  /**
   * The form values that are kept in the session storage if the session expires before the task is saved.
   * Passwords must not be stored there. So the authorization code of the mailbox is left out, and the list of
   * robots if a robot has a password parameter.
   */
  const keepableValues = reactive({
    ...toRefs(form),
    robotInfoList: computed<TaskRobotEntry[] | Secret>({
      get: () =>
        form.robotInfoList.some(includesPassword) ? new Secret(form.robotInfoList) : form.robotInfoList,
      set: (kept) => kept instanceof Secret || (form.robotInfoList = kept),
    }),
    mail: computed({
      get: () => ({ ...form.mail, user_authorization: '' }),
      set(kept) {
        // Use the authorization code of the stored mailbox. If the user had selected another mailbox, it has
        // to be selected again.
        const { user_mail, user_authorization } = form.mail
        form.mail =
          kept.user_mail === user_mail ? { ...kept, user_authorization } : { ...kept, user_mail: '' }
      },
    }),
  })

  const stored = useLoadedData(async () => {
    const task = isEdit ? await getTaskInfo({ taskId }) : null
    if (task) Object.assign(form, convertTaskToFormValues(task))
    return task
  })
  const isReady = computed(() => !isEdit || !!stored.state.value)

  let newestNameCheck = Promise.resolve('')

  /**
   * Asks the server whether the name is taken. If a newer check was started meanwhile, resolves to the result
   * of the newer check, because the form displays the first result that it receives.
   */
  function checkName(): Promise<string> {
    const check: Promise<string> = getNameError(form.name).then((error) =>
      check === newestNameCheck ? error : newestNameCheck,
    )
    return (newestNameCheck = check)
  }

  const errors = computed(() => validateTaskForm(form))
  const rules = mapValues(errors.value, (_, item): Rule[] => [
    {
      required: true,
      async validator() {
        const fault = errors.value[item] || (item === 'name' && !isEdit && (await checkName()))
        if (fault) throw new Error(fault)
      },
    },
  ])

  /**
   * Validates the given fields of the form, or all displayed fields if none are given. Invalid fields display
   * their error message.
   */
  const isValid = (...items: string[]) =>
    Promise.resolve(formRef.value?.validate(items.length ? items : undefined)).then(
      () => true,
      () => false,
    )

  // Ant Design Vue validates a form item automatically only if it contains exactly one of the standard input
  // fields. Many items of this form contain others, so validate them here.
  watch(errors, (now: Record<string, string>, before: Record<string, string>) => {
    for (const item in now) if (now[item] !== before[item]) void isValid(item)
  })
  watch([() => form.robotInfoList, () => form.file.directory], () => isValid())

  function changeType(): void {
    const task = stored.state.value
    if (task?.taskType === form.taskType) Object.assign(form, createTriggerForm(task, form))
    formRef.value?.clearValidate()
  }

  async function save(): Promise<void> {
    await (isEdit ? updateTask : insertTask)(buildTaskRecord(form, stored.state.value))
    void message.success(t(isEdit ? 'taskEditSuccess' : 'taskAddSuccess'))
  }

  return { isEdit, form, keepableValues, errors, rules, stored, isReady, isValid, changeType, save }
}
