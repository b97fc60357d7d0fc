import { reactive } from 'vue'
import { LoadMenuActions } from '@/features/menus/userMenus'
import { orgsEnabled } from '@/utils/organisations'
import { confirmLogin, isLoginConfirmed, loginProblem, storedLogin } from './login'
import { loadOrgs, loadPlatformConfig } from './platformSettings'

/** State of loading what all tabs depend on. */
export const loading = reactive({
  isRunning: false,
  hasFailed: false,
  /** Why the login couldn't be confirmed so far. */
  loginProblem: loginProblem(),
})

/** Loads the company's settings and the user's menus, once a server has confirmed the login. */
export async function loadSettingsAndMenus() {
  loading.isRunning = true
  try {
    if (!isLoginConfirmed.value) await confirmLogin('联网后确认账户')
    const config = loadPlatformConfig()
    const ends = [
      config.then((): unknown => orgsEnabled() && loadOrgs()),
      // Load the menus even if the settings fail, as the previous settings apply then.
      config.catch(() => {}).then(() => LoadMenuActions()),
    ].map(succeeds)
    loading.hasFailed = (await Promise.all(ends)).includes(false)
  } catch (failure) {
    console.warn(failure)
    Object.assign(loading, { hasFailed: true, loginProblem: loginProblem(failure) })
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

/** After a start without a connection, retries until a server answers. Returns a function that stops it. */
export function awaitServer(): () => void {
  // Also ends once the login has expired, which removes it from this device.
  const retry = () =>
    !isLoginConfirmed.value && !loading.isRunning && storedLogin() && loadSettingsAndMenus()
  const timer = setInterval(retry, 20_000)
  addEventListener('online', retry)
  return () => {
    clearInterval(timer)
    removeEventListener('online', retry)
  }
}
