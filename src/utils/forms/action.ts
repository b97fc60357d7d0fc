import { events, masked, toast } from '@/screen'
import { watchForNetwork } from '../servers/connection'
import { LONG_TOAST_MS } from '../servers/freshness'
import { Post, ServerFailure } from '../servers/request'

/**
 * Wraps what a submit button does: it runs once at a time, however often the button is tapped, behind a mask
 * that also blocks Back. Ask the user questions before or after it, never inside.
 */
export function action<Args extends unknown[], Result>(
  text: string,
  work: (...args: Args) => Promise<Result>,
  /** Whether the screen itself says that no answer came, so that no toast has to. */
  tellsLoss = () => false,
) {
  let running = false
  return async (...args: Args): Promise<Result> => {
    // Callers take any answer for a success.
    if (running) throw new Error('Already running')
    running = true
    const hadNoNetwork = watchForNetwork()
    try {
      const result = await masked(text, () => work(...args))
      events.emit('SubmissionDone')
      return result
    } catch (error) {
      if (error instanceof ServerFailure && error.isUnanswered) {
        const message = hadNoNetwork()
          ? '没有网络，操作没有生效。\n请联网后再试'
          : '未收到服务器答复。\n操作可能已生效，请核对后再试'
        toast.bad(tellsLoss() ? '' : message, { duration: LONG_TOAST_MS })
      }
      if (error instanceof ServerFailure && !error.isLoginExpired)
        events.emit('SubmissionFailed', { isUnanswered: error.isUnanswered })
      throw error
    } finally {
      running = false
    }
  }
}

/** `Post` for buttons: one call at a time, behind a mask. */
export const submit = action('请求中...', Post)
