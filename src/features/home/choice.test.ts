import { expect, test } from 'vitest'
import { useChoice } from './choice'

test('shows what was chosen last, however late the other answers come', async () => {
  const answers: Record<string, (content: string) => void> = {}
  const { chosen, shown, isWaiting, choose } = useChoice<string, string>(
    'day',
    '',
    (name) => new Promise<string>((answer) => Object.assign(answers, { [name]: answer })),
  )
  const calls = [choose('month'), choose('year')]
  expect([chosen.value, shown.value.name, isWaiting.value]).toEqual(['year', 'day', true])
  answers.year('2025')
  answers.month('May')
  await Promise.all(calls)
  expect(shown.value).toEqual({ name: 'year', content: '2025' })
  expect(isWaiting.value).toBe(false)
})

test('goes back to what is shown when the new content fails', async () => {
  const { chosen, choose } = useChoice<string, string>('day', '', () =>
    Promise.reject(new Error('refused')),
  )
  await expect(choose('month')).rejects.toThrow('refused')
  expect(chosen.value).toBe('day')
})
