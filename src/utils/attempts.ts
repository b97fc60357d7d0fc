import { choose } from '@/screen'
import { ServerFailure } from './request'

interface LostAnswer {
  /** Shows where the last attempt would have left its traces. */
  review: () => unknown
  /** The user has seen that it took effect. */
  finish: () => unknown
}

/** Said when more was added after what took effect. */
export const restIsLeft = '上次提交之后新增的内容尚未提交，请继续提交'

/** Attempts to submit what must not take effect twice: after a lost answer, the next one asks first. */
export function guardAttempts({ review, finish }: LostAnswer) {
  let wasLost = false
  let asks = false
  return {
    /** Whether the last one may have taken effect although no answer came. */
    isInDoubt: () => asks,
    async mayGoOn(): Promise<boolean> {
      if (!asks) return true
      const way = await choose({
        title: '上次提交没有收到答复',
        message: '服务器可能已经保存，请先核对，以免重复登记。',
        buttons: ['去核对', '已生效，关闭', '未生效，再次提交'],
      })
      if (way === '去核对') review()
      const tookEffect = way === '已生效，关闭'
      if (tookEffect) {
        wasLost = false
        finish()
      }
      asks = !tookEffect && way !== '未生效，再次提交'
      return way === '未生效，再次提交'
    },
    async run<Result>(submit: () => Promise<Result>): Promise<Result> {
      try {
        return await submit()
      } catch (error) {
        wasLost ||= error instanceof ServerFailure && error.isUnanswered
        // A refusal may be that of what took effect the time before.
        asks = wasLost
        throw error
      }
    },
  }
}
