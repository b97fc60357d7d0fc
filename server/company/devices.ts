/*
 * Lists four handheld collectors, each bound to another of the staff who work in the warehouse or
 * in production.
 */
import type { StoreCollectDevice } from '../../src/records/company'
import { daysAgo } from '../clock'
import { worldState } from '../world'
import { staff } from './staff'

const handhelds = ['入库一号机', '入库二号机', '发货口手持机', '']

/** Devices that collect codes. Phones register themselves. */
export const devices = worldState('devices', (world) => {
  // At least four staff must match, as `users[index]` is read for every handheld. Missing role
  // names count as empty text and don't match.
  const users = staff(world).filter(({ RoleNames }) => /仓管|生产/.test(RoleNames ?? ''))
  return handhelds.map(
    (DeviceName, index): StoreCollectDevice => ({
      DeviceID: `PDA-2024-${index + 1}`,
      DeviceName,
      DeviceType: 'PDA采集设备',
      Remark: `iData K${index + 1}`,
      BindStaffName: users[index].StaffName,
      BindTime: daysAgo(200 - index, '08:00:00'),
      DeviceOS: 'android',
      DeviceOSVersion: '9',
      CID: '',
    }),
  )
})
