import { flushPromises } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { offerCamera } from './offerCamera'

let choice = ''
let access = 'granted'
const { openSettings, agrees } = vi.hoisted(() => ({ openSettings: vi.fn(), agrees: vi.fn() }))
vi.mock('@/platform/camera', () => ({
  hasCameraInDialogs: false,
  removePhotos() {},
  camera: { access: async () => access, openSettings },
}))
vi.mock('@/screen', () => ({
  offer: async (_: string, actions: Record<string, () => void>) => actions[choice]?.(),
  agrees,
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

test('a camera that was refused offers the settings, and one that was closed does not', async () => {
  choice = '拍摄'
  const input = Object.assign(document.createElement('input'), { type: 'file', accept: 'image/*' })
  document.body.append(input)
  const cancel = async () => {
    input.click()
    await flushPromises()
    input.dispatchEvent(new Event('cancel'))
    await flushPromises()
  }
  await cancel()
  expect(agrees).not.toHaveBeenCalled()
  access = 'denied'
  agrees.mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await cancel()
  expect(openSettings).not.toHaveBeenCalled()
  await cancel()
  expect(openSettings).toHaveBeenCalledOnce()
})
