import { documents } from '@/platform/documents'
import { BatchState, CodeKind, documentKinds, type TraceCodeBatch } from '@/records/codeBatches'
import { choose, events, masked, pageBelow, replacePage, toast, waitFor } from '@/screen'
import { store } from '@/store'
import { joinUrl, Post } from '@/utils/servers/request'

const LIST = '/pages/TraceCode/Batchs'

/** Shows the list of batches after codes were ordered, as it tells when they are ready. */
export async function showOrderedCodes() {
  events.emit('ReloadCodeBatches')
  toast.good('创建请求已提交，等待创建完成后即可查阅与下载')
  if (pageBelow() !== LIST) await replacePage(LIST)
}

/** Whether its codes are still being made, so that their number may grow. */
export const isUnderWay = ({ Status }: TraceCodeBatch) =>
  Status === BatchState.creating || Status === BatchState.exporting

/** Asks what the document should contain, if there is a choice. Undefined if cancelled. */
async function askKind({ Type }: TraceCodeBatch) {
  if (Type !== CodeKind.product) return Type
  const kinds = Object.keys(documentKinds) as (keyof typeof documentKinds)[]
  const kind = await choose({
    title: '此类型二维码文档有多种类型，请选择',
    message: '',
    buttons: [...kinds, '取消下载'],
  })
  return kind && kind !== '取消下载' ? documentKinds[kind] : undefined
}

/** Opens a batch's document in another app. Resolves to true once it is downloaded. */
export async function openDocument(batch: TraceCodeBatch): Promise<boolean> {
  const CodeType = await askKind(batch)
  if (CodeType === undefined) return false
  const path = await masked('请求中...', () =>
    Post('/api/TraceCode/CreateTraceCodeFile', { BatchID: batch.ID, CodeType }),
  )
  if (!path) return false
  if (path === 'WAIT') toast('正在后台创建下载文件，请稍后再次点击下载')
  if (path.startsWith('Error:')) toast.bad(path)
  if (path === 'WAIT' || path.startsWith('Error:')) return false

  const opening = documents.open(joinUrl(store.ServerHost ?? '', path)).then(
    () => true,
    (error) => {
      console.warn(error)
      toast.bad('文档下载失败，请检查网络后重试')
      return false
    },
  )
  // Open the document even if the user stops waiting.
  await waitFor(opening, () => '文档下载中...')
  return opening
}
