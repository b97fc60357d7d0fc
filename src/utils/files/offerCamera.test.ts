import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { offerCamera } from './offerCamera'

let choice = ''
vi.mock('@/platform/camera', () => ({ hasCameraInDialogs: false, removePhotos() {} }))
vi.mock('@/screen', () => ({
  offer: async (_: string, actions: Record<string, () => void>) => actions[choice]?.(),
}))
offerCamera()

test.each([
  ['拍摄', ['camera']],
  ['从相册选择', ['album']],
  ['', ['cancel']],
])('%s', async (chosen, opened) => {
  choice = chosen
  const events: string[] = []
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' })
  input.addEventListener('click', ({ defaultPrevented }) => {
    if (!defaultPrevented) events.push(input.hasAttribute('capture') ? 'camera' : 'album')
  })
  input.addEventListener('cancel', () => events.push('cancel'))
  document.body.append(input)
  input.click()
  await flushPromises()
  expect(events).toEqual(opened)
})
