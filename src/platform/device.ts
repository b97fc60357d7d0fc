import { Capacitor } from '@capacitor/core'
import { Device } from '@capacitor/device'
import type { DeviceInfo } from '@/records/device'

type Hardware = Pick<DeviceInfo, 'brand' | 'model' | 'system'>

async function phone(): Promise<Hardware> {
  const { manufacturer, model, operatingSystem, osVersion } = await Device.getInfo()
  return { brand: manufacturer, model, system: `${operatingSystem} ${osVersion}` }
}

async function browser(): Promise<Hardware> {
  const [name] = navigator.userAgent.match(/(Firefox|Edg|Chrome|Version)\/\d+/) ?? ['Browser']
  return { brand: navigator.vendor || 'Browser', model: name, system: navigator.platform }
}

const hardware = Capacitor.isNativePlatform() ? phone : browser

export async function readDevice(): Promise<DeviceInfo> {
  // In a browser the plugin makes an id once and keeps it.
  const [{ identifier }, about] = await Promise.all([Device.getId(), hardware()])
  return {
    ...about,
    deviceId: identifier,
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
