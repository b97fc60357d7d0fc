import { expect, test } from 'vitest'
import { editableTags, tagsText } from './tags'

test.each(['冷冻', '["冷冻","即食"]', '{"口味":"原味"}'])(
  'the tags %s stay as they are until the user changes them',
  (stored) => {
    const tags = editableTags('口味', stored)
    expect(tagsText(tags, stored)).toBe(stored)
    tags[0].content = '核桃'
    expect(JSON.parse(tagsText(tags, stored))).toMatchObject({ 口味: '核桃' })
  },
)
