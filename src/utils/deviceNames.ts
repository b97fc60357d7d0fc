import type { StoreCollectDevice } from '@/records/company'

/** A device that nobody has named goes by its model. */
export const deviceNameOf = ({
  DeviceName,
  Remark,
}: Pick<StoreCollectDevice, 'DeviceName' | 'Remark'>) => DeviceName || Remark
