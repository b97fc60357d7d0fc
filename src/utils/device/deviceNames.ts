import type { StoreCollectDevice } from '@/records/company'

/** Unnamed devices go by their model, which `Remark` holds. */
export const deviceNameOf = ({
  DeviceName,
  Remark,
}: Pick<StoreCollectDevice, 'DeviceName' | 'Remark'>) => DeviceName || Remark
