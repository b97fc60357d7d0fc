import type { Driver } from '@/records/transports'

export const driverFacts = (driver: Driver) => ({
  运输方式: driver.DriverDescription,
  承运人电话: driver.DriverTel,
  运输牌照: driver.DriverNum,
  企业电话: driver.DriverCompanyTel,
  备注信息: driver.Remark,
})
