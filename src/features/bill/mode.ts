import { storage } from '@/platform/storage'

/** The device that a task is assigned to. Empty if any device may take it. */
export interface TaskDevice {
  SyncDeviceID: string
  SyncDeviceName: string
}

/** How the goods of a bill move: at once (0), or after a device has scanned their codes (1). */
export interface Mode extends TaskDevice {
  SaleModel: 0 | 1
}

const KEY = 'SaleModel'

/** Returns the mode that was last chosen. Sales and returns share it. */
export const lastMode = (): Mode => ({
  SaleModel: Number(storage.get(KEY)) === 1 ? 1 : 0,
  SyncDeviceID: '',
  SyncDeviceName: '',
})

export const keepMode = ({ SaleModel }: Mode) => storage.set(KEY, SaleModel)
