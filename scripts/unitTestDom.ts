import { vi } from 'vitest'

// The DOM of unit tests has neither a layout nor files.
document.elementsFromPoint = () => []
vi.mock('@/platform/files', () => ({ files: { append: async () => {} } }))
