import { storage } from '@/platform/storage'

/** The device that a task is for; empty for any. */
export interface TaskDevice {
  SyncDeviceID: string
  SyncDeviceName: string
}

/** How the goods of a bill move: as soon as the bill is entered, or once a device has scanned their codes. */
export interface Mode extends TaskDevice {
  SaleModel: 0 | 1
}

const KEY = 'SaleModel'

/** The way that was chosen last. Sales and returns share it. */
export const lastMode = (): Mode => ({
  SaleModel: Number(storage.get(KEY)) === 1 ? 1 : 0,
  SyncDeviceID: '',
  SyncDeviceName: '',
})

export const keepMode = ({ SaleModel }: Mode) => storage.set(KEY, SaleModel)
