import { vi } from 'vitest'

export const { toJson } = await vi.importActual<typeof import('../FileLogger')>('../FileLogger')

export const FileLogger = { log: vi.fn(), info: vi.fn(), tag: vi.fn(), error: vi.fn() }
