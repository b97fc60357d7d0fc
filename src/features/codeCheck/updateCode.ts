import { installPackage } from '@/features/updates/resourcePackage'
import { agrees, toast } from '@/screen'

const failures = {
  backup: '缓存数据备份失败,请手动更新',
  package: '资源更新失败，当前版本不变',
}

/** Offers to install the resource package of a scanned address. Only signed packages are installed. */
export async function WgtUpdate(address: string) {
  const isSure = await agrees({
    title: '重要提示',
    message:
      '您扫描了一个临时更新码，确认后系统将更新到当前资源版本数据。如果您是误扫，直接选择放弃即可！',
    cancelText: '误扫取消',
    confirmText: '立即更新',
  })
  if (!isSure) return
  const failure = await installPackage(address)
  if (failure) toast.bad(failures[failure])
}
