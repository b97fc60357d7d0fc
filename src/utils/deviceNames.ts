import type { StoreCollectDevice } from '@/records/company'

/** One that nobody has named goes by its model. */
export const deviceNameOf = ({
  DeviceName,
  Remark,
}: Pick<StoreCollectDevice, 'DeviceName' | 'Remark'>) => DeviceName || Remark
