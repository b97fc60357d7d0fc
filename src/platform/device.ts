import { Capacitor, registerPlugin } from '@capacitor/core'
import { Device } from '@capacitor/device'
import type { DeviceInfo } from '@/records/device'
import { storage } from './storage'

type Hardware = Pick<DeviceInfo, 'brand' | 'model' | 'system' | 'deviceId'>

async function phone(): Promise<Hardware> {
  const [{ identifier }, info] = await Promise.all([Device.getId(), Device.getInfo()])
  return {
    brand: info.platform === 'android' ? await androidBrand() : info.manufacturer,
    model: info.model,
    system: `${info.operatingSystem} ${info.osVersion}`,
    deviceId: identifier,
  }
}

/** Returns the brand, by which scanner devices are recognised. */
async function androidBrand() {
  const plugin = registerPlugin<{ read(): Promise<{ brand: string }> }>('DeviceBrand')
  return (await plugin.read()).brand
}

async function browser(): Promise<Hardware> {
  const [name] = navigator.userAgent.match(/(Firefox|Edg|Chrome|Version)\/\d+/) ?? ['Browser']
  return {
    brand: navigator.vendor || 'Browser',
    model: name,
    system: navigator.platform,
    deviceId: keptId(),
  }
}

/** Returns an id that is created once for this browser. */
function keptId(): string {
  const id = storage.get<string>('DeviceID') ?? crypto.getRandomValues(new Uint32Array(3)).join('')
  storage.set('DeviceID', id)
  return id
}

const hardware = Capacitor.isNativePlatform() ? phone : browser

export async function readDevice(): Promise<DeviceInfo> {
  return {
    ...(await hardware()),
    platform: Capacitor.getPlatform() as DeviceInfo['platform'],
    windowWidth: innerWidth,
    windowHeight: innerHeight,
    statusBarHeight: safeAreaTop(),
  }
}

function safeAreaTop() {
  const probe = document.createElement('div')
  probe.style.paddingTop = 'env(safe-area-inset-top)'
  document.body.append(probe)
  const height = Number.parseFloat(getComputedStyle(probe).paddingTop) || 0
  probe.remove()
  return height
}
