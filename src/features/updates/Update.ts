import { app } from '@/platform/app'
import { isExternalAddress, links } from '@/platform/links'
import { showLoading, showView, toast } from '@/screen'
import { store } from '@/store'
import { latestVersion, versionQuery } from './latestVersion'
import { awaitTab, installPackage, preparePackage } from './resourcePackage'
import UpdatePopup from './UpdatePopup.vue'
import { checkWaitingPackage, forgetTried } from './waitingPackage'

let checking = Promise.resolve()

/**
 * Offers a new version of the whole app, or else looks for new resources. A user who asks (`hideToast` is
 * false) is told the result, by a check of their own, as the one at the start of the app is silent.
 */
export function CheckUpdatePlatform(hideToast = true) {
  if (!hideToast) showLoading('正在检查更新...')
  checking = checking.catch(() => {}).then(() => check(hideToast))
  return checking
}

async function check(hideToast: boolean) {
  const platform = store.DeviceInfo.platform === 'android' ? 'APK' : 'IPA'
  const latest = await latestVersion(versionQuery(platform), hideToast)
  if (latest && latest.Version !== (await app.version())) {
    const { Version, Desc, Url } = latest
    if (hideToast) await awaitTab()
    await updatePopup(`发现框架新版本:${Version}`, Desc, () =>
      isExternalAddress(Url) ? links.openBrowser(Url) : toast.bad('下载地址无效，请联系管理员'),
    )
  } else await CheckUpdatePackage(hideToast)
}

/**
 * Installs the resources that the servers name, newer or older: at once if the user asked, otherwise at the
 * next start.
 */
async function CheckUpdatePackage(hideToast = true) {
  const latest = await latestVersion(versionQuery('WGT'), hideToast)
  if (latest === undefined) return
  await checkWaitingPackage(latest?.Version)
  if (!latest || latest.Version === store.WgtVersion) {
    // Forget a package that is running: a new version of the whole app may need it again.
    forgetTried()
    if (!hideToast) toast.good('资源已是最新版本')
  } else if (hideToast) preparePackage(latest.Url, latest.Version)
  else if (await installPackage(latest.Url, latest.Version))
    toast.bad('新资源未能安装，已保留当前版本')
}

async function updatePopup(title: string, description: string, onConfirm: () => void) {
  const textWidth = Math.floor(document.body.clientWidth * 0.7 - 40)
  const lines = drawtext(description, textWidth)
  if (await showView<boolean>(UpdatePopup, { title, lines })) onConfirm()
}

interface PopupLine {
  /** `break` if the text itself has a line break here. */
  type: 'text' | 'break'
  content: string
}

/** Breaks a text into lines of `width` px, between words. A literal "\n" also breaks a line. */
export function drawtext(text: string, width: number): PopupLine[] {
  const lines: PopupLine[] = []
  let content = ''
  let contentWidth = 0
  const end = (type: PopupLine['type']) => {
    lines.push({ type, content })
    content = ''
    contentWidth = 0
  }
  // Only words longer than a line are cut.
  const parts = new RegExp(`\\\\n|[a-z\\d]{1,${Math.floor(width / 7)}}|[^]`, 'giu')
  for (const part of text.match(parts) ?? []) {
    if (part === '\n' || part === '\\n') {
      end('break')
      continue
    }
    const partWidth = /[\u4e00-\u9fa5\ufe30-\uffa0]/.test(part) ? 14 : 7 * part.length
    if (contentWidth + partWidth > width) end('text')
    content += part
    contentWidth += partWidth
  }
  if (content) end('text')
  return lines
}
