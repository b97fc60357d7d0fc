import { storage } from '@/platform/storage'
import type { ScannerBroadcast, SysConfig } from '@/records/device'
import {
  defaultScannerBroadcast,
  defaultSysConfig,
  SetConfig,
  SetIsMobile,
  SetPdaBroadcastAction,
  store,
} from '@/store'

const scannerBrands = ['iData', 'idata', 'SEUIC', 'seuic']

const configKey = () => `${store.StoreInfo?.StoreID}_SysConfig`
const broadcastKey = () => `${store.StoreInfo?.StoreID}_PdaBroadcastAction`

/** Puts in force what this device keeps for the signed-in company, or else the defaults. */
export function loadDeviceSettings() {
  const stored = storage.get<SysConfig>(configKey())
  SetConfig(stored ? { ...stored, ...missingChecks(stored) } : defaultSysConfig())
  SetPdaBroadcastAction(storage.get<ScannerBroadcast>(broadcastKey()) ?? defaultScannerBroadcast())
  SetIsMobile(!stored?.IsPDA && !scannerBrands.includes(store.DeviceInfo.brand ?? ''))
}

// Settings stored before these two checks existed have them on.
const missingChecks = ({
  SaleOutCheckTaskCount = true,
  CheckLevel = true,
}: Partial<SysConfig>) => ({
  SaleOutCheckTaskCount,
  CheckLevel,
})

export function saveDeviceSettings(config: SysConfig, broadcast: ScannerBroadcast) {
  SetConfig(config)
  storage.set(configKey(), config)
  SetPdaBroadcastAction(broadcast)
  storage.set(broadcastKey(), store.PdaDevice.PDA)
}
