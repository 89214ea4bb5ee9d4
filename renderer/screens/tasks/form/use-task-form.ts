import { getTaskInfo, insertTask, isNameCopy, updateTask, type TaskRobotEntry } from '@/api/console/tasks'
import { parseJson } from '@/foundation/helpers/parse-json'
import { useLoaded } from '@/foundation/helpers/use-loaded'
import { t } from '@/foundation/i18n/i18n'
import { isPassword } from '@/screens/robots/parameters/parameter-lists'
import { message, Secret, type FormInstance, type Rule } from '@/ui'
import { mapValues } from 'es-toolkit'
import { computed, reactive, toRefs, watch, type ShallowRef } from 'vue'
import { faultsOf } from './task-checks'
import { buildTaskRecord, emptyTaskForm, formOf } from './task-form'
import { storedPane } from './trigger-panes'

function holdsPassword({ paramJson }: TaskRobotEntry): boolean {
  const parameters = parseJson(paramJson)
  return Array.isArray(parameters) && parameters.some(isPassword)
}

async function nameFault(name: string): Promise<string> {
  try {
    return (await isNameCopy({ name })) ? t('taskRuleRequire.taskNameDuplicate') : ''
  } catch {
    return t('taskForm.nameUnchecked')
  }
}

/** The form of the task with this id; without one, of a new task. */
export function useTaskForm(taskId: string, formRef: Readonly<ShallowRef<FormInstance | null>>) {
  const isEdit = taskId !== ''
  const form = reactive(emptyTaskForm())

  /**
   * The form without what must not be written down: the code that opens the mailbox, so that another mailbox than the
   * stored one is chosen anew, and robots with a password.
   */
  const typed = reactive({
    ...toRefs(form),
    robotInfoList: computed<TaskRobotEntry[] | Secret>({
      get: () =>
        form.robotInfoList.some(holdsPassword) ? new Secret(form.robotInfoList) : form.robotInfoList,
      set: (kept) => kept instanceof Secret || (form.robotInfoList = kept),
    }),
    mail: computed({
      get: () => ({ ...form.mail, user_authorization: '' }),
      set(kept) {
        const { user_mail, user_authorization } = form.mail
        form.mail =
          kept.user_mail === user_mail ? { ...kept, user_authorization } : { ...kept, user_mail: '' }
      },
    }),
  })

  const stored = useLoaded(async () => {
    const task = isEdit ? await getTaskInfo({ taskId }) : null
    if (task) Object.assign(form, formOf(task))
    return task
  })
  const isReady = computed(() => !isEdit || !!stored.state.value)

  const faults = computed(() => faultsOf(form))
  const rules = mapValues(faults.value, (_, item): Rule[] => [
    {
      required: true,
      async validator() {
        const fault = faults.value[item] || (item === 'name' && !isEdit && (await nameFault(form.name)))
        if (fault) throw new Error(fault)
      },
    },
  ])

  /** Checks the items that are named, else all that are shown. Each shows what is wrong with it. */
  const isValid = (...items: string[]) =>
    Promise.resolve(formRef.value?.validate(items.length ? items : undefined)).then(
      () => true,
      () => false,
    )

  // Many items hold several controls or none of the kit's, and so don't learn of a change by themselves.
  watch(faults, (now: Record<string, string>, before: Record<string, string>) => {
    for (const item in now) if (now[item] !== before[item]) void isValid(item)
  })
  watch([() => form.robotInfoList, () => form.file.directory], () => isValid())

  function changeType(): void {
    const task = stored.state.value
    if (task?.taskType === form.taskType) Object.assign(form, storedPane(task, form))
    formRef.value?.clearValidate()
  }

  async function save(): Promise<void> {
    await (isEdit ? updateTask : insertTask)(buildTaskRecord(form, stored.state.value))
    void message.success(t(isEdit ? 'taskEditSuccess' : 'taskAddSuccess'))
  }

  return { isEdit, form, typed, faults, rules, stored, isReady, isValid, changeType, save }
}
