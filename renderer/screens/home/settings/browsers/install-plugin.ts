/*
 * Installs or updates a browser extension through the engine and leads the user through it with
 * dialogs. A check for a running browser comes first, and the user has to agree before the browser
 * is closed. A failed installation can be repeated, and a successful one is recorded in the
 * configuration store before the final message. During both engine requests, the extension is
 * marked as loading.
 */
import { checkBrowserRunning, installBrowserPlugin } from '@/api/engine/browser-plugins'
import { useAppConfigStore } from '@/app/app-config'
import type { BrowserPluginItem } from '@/app/browsers/browser-plugins'
import { t } from '@/foundation/i18n/i18n'
import { confirm } from '@/ui'
import { pluginTipModal } from './plugin-tip-modal'

const askUser = (content: string, okText: string) =>
  confirm({ title: t('presentation'), content, okText, cancelText: t('cancel'), zIndex: 100 })

const labelsOf = ({ title, isInstall, isNewest }: BrowserPluginItem) => ({
  name: t(title),
  action: t(isInstall && !isNewest ? 'update' : 'install'),
})

/**
 * The mark is removed when the request fails, too, and the result or the error is passed on to the
 * caller.
 */
async function whileLoading<Answer>({ type }: BrowserPluginItem, request: Promise<Answer>): Promise<Answer> {
  const { changeBrowserPlugin } = useAppConfigStore()
  changeBrowserPlugin(type, { loading: true })
  return request.finally(() => changeBrowserPlugin(type, { loading: false }))
}

async function install(item: BrowserPluginItem, action = 'install'): Promise<void> {
  // Built before the store is updated, so the success message names the action that was carried
  // out, even if the update changes this item.
  const labels = labelsOf(item)
  try {
    await whileLoading(item, installBrowserPlugin({ type: item.type, action }))
  } catch {
    const texts = { ...labels, action: t(item.isInstall ? 'update' : 'install') }
    if (await askUser(t('plugin.operateFailed', texts), t('plugin.reAction', texts))) await install(item)
    return
  }
  useAppConfigStore().changeBrowserPlugin(item.type, { isInstall: true, isNewest: true })
  const stepInfo = [t('plugin.step1'), t('plugin.step2')]
  if (item.oparateStepImgs) await pluginTipModal.open({ stepImgs: item.oparateStepImgs, stepInfo })
  else await askUser(t('plugin.operateSuccess', labels), t('confirm'))
}

/**
 * Installs the browser extension that robots need to control a browser. If the browser is running, first asks
 * the user whether to close it.
 */
export async function safeInstallBrowerPlugin(item: BrowserPluginItem): Promise<void> {
  // A failed check is logged and counts as not running, so the installation goes ahead without a
  // question.
  const isRunning = await whileLoading(item, checkBrowserRunning(item)).catch((error) => {
    console.error('checkBrowerRunning error: ', error)
    return false
  })
  if (!isRunning) return install(item)
  const mayClose = await askUser(t('plugin.runningTip', labelsOf(item)), t('forceClose'))
  if (mayClose) await install(item, 'brower_install_killBrower')
}
