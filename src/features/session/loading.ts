import { reactive } from 'vue'
import { LoadMenuActions } from '@/features/menus/userMenus'
import { restartAt } from '@/screen'
import { orgsEnabled } from '@/utils/organisations'
import { ServerFailure } from '@/utils/request'
import { confirmLogin, isConfirmed, keptLogin } from './login'
import { loadOrgs, loadPlatformConfig } from './platformSettings'

/** How the load of what all tabs stand on has gone. */
export const loading = reactive({ isRunning: false, hasFailed: false })

/** Loads the company's settings and the user's menus, once a server has confirmed the login. */
export async function loadStart() {
  loading.isRunning = true
  try {
    if (!isConfirmed.value) await confirmLogin('联网后确认账户')
    const config = loadPlatformConfig()
    const ends = [
      config.then((): unknown => orgsEnabled() && loadOrgs()),
      // They come without the settings, too: those of the last time hold then.
      config.catch(() => {}).then(() => LoadMenuActions()),
    ].map(succeeds)
    loading.hasFailed = (await Promise.all(ends)).includes(false)
  } catch (failure) {
    console.warn(failure)
    const isRefused = failure instanceof ServerFailure && !failure.isUnanswered
    loading.hasFailed = !isRefused
    // As at a start with a connection. The server client itself ends a login that has expired.
    if (isRefused && !failure.isExpiry) await restartAt('/pages/Login')
  } finally {
    loading.isRunning = false
  }
}

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    (failure) => {
      console.warn(failure)
      return false
    },
  )

/** After a start without a connection: asks until a server has answered. Gives what ends it. */
export function awaitServer(): () => void {
  // A refusal ends it, too.
  const retry = () => !isConfirmed.value && !loading.isRunning && keptLogin() && loadStart()
  const timer = setInterval(retry, 20_000)
  addEventListener('online', retry)
  return () => {
    clearInterval(timer)
    removeEventListener('online', retry)
  }
}
