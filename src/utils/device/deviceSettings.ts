import { storage } from '@/platform/storage'
import type { ScannerBroadcast, SysConfig } from '@/records/device'
import {
  defaultScannerBroadcast,
  defaultSysConfig,
  SetConfig,
  SetIsMobile,
  SetPdaBroadcastAction,
  scannerOf,
  store,
} from '@/store'

const configKey = () => `${store.StoreInfo?.StoreID}_SysConfig`
const broadcastKey = () => `${store.StoreInfo?.StoreID}_PdaBroadcastAction`

/** Applies this device's settings for the signed-in company, or the defaults. */
export function loadDeviceSettings() {
  const stored = storage.get<SysConfig>(configKey())
  SetConfig(stored ? { ...stored, ...missingChecks(stored) } : defaultSysConfig())
  SetPdaBroadcastAction(storage.get<ScannerBroadcast>(broadcastKey()) ?? defaultScannerBroadcast())
  SetIsMobile(!stored?.IsPDA && !scannerOf(store.DeviceInfo.brand).isHandheld)
}

// Stored settings may predate these two checks, which are on by default.
const missingChecks = ({
  SaleOutCheckTaskCount = true,
  CheckLevel = true,
}: Partial<SysConfig>) => ({
  SaleOutCheckTaskCount,
  CheckLevel,
})

/** Broadcast names contain no whitespace, but typed ones may end in a space or line break. */
const withoutBlanks = (name: string) => name.replace(/\s/g, '')

export function saveDeviceSettings(config: SysConfig, { Action, StringExtra }: ScannerBroadcast) {
  SetConfig(config)
  storage.set(configKey(), config)
  SetPdaBroadcastAction({
    Action: withoutBlanks(Action),
    StringExtra: withoutBlanks(StringExtra),
  })
  storage.set(broadcastKey(), store.PdaDevice.PDA)
}
