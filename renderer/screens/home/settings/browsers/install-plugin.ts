import { checkBrowserRunning, installBrowserPlugin } from '@/api/engine/browser-plugins'
import { useAppConfigStore } from '@/app/app-config'
import type { BrowserPluginItem } from '@/app/browsers/browser-plugins'
import { t } from '@/foundation/i18n/i18n'
import { confirm } from '@/ui'
import { pluginTipModal } from './plugin-tip-modal'

const ask = (content: string, okText: string) =>
  confirm({ title: t('presentation'), content, okText, cancelText: t('cancel'), zIndex: 100 })

const wordsFor = ({ title, isInstall, isNewest }: BrowserPluginItem) => ({
  name: t(title),
  action: t(isInstall && !isNewest ? 'update' : 'install'),
})

async function whileLoading<Answer>({ type }: BrowserPluginItem, request: Promise<Answer>): Promise<Answer> {
  const { changeBrowserPlugin } = useAppConfigStore()
  changeBrowserPlugin(type, { loading: true })
  return request.finally(() => changeBrowserPlugin(type, { loading: false }))
}

async function install(item: BrowserPluginItem, action = 'install'): Promise<void> {
  const words = wordsFor(item)
  try {
    await whileLoading(item, installBrowserPlugin({ type: item.type, action }))
  } catch {
    const tried = { ...words, action: t(item.isInstall ? 'update' : 'install') }
    if (await ask(t('plugin.operateFailed', tried), t('plugin.reAction', tried))) await install(item)
    return
  }
  useAppConfigStore().changeBrowserPlugin(item.type, { isInstall: true, isNewest: true })
  const stepInfo = [t('plugin.step1'), t('plugin.step2')]
  if (item.oparateStepImgs) await pluginTipModal.open({ stepImgs: item.oparateStepImgs, stepInfo })
  else await ask(t('plugin.operateSuccess', words), t('confirm'))
}

/** A browser that is open is closed only if the user says so. */
export async function safeInstallBrowerPlugin(item: BrowserPluginItem): Promise<void> {
  const isRunning = await whileLoading(item, checkBrowserRunning(item)).catch((error) => {
    console.error('checkBrowerRunning error: ', error)
    return false
  })
  if (!isRunning) return install(item)
  const mayClose = await ask(t('plugin.runningTip', wordsFor(item)), t('forceClose'))
  if (mayClose) await install(item, 'brower_install_killBrower')
}
