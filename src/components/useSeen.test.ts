/*
 * Each case starts from a seen value of 5 and runs the check twice, because news stops a write
 * once while a failed read stops it each time.
 */
import { expect, it } from 'vitest'
import { ApiError } from '@/services/request.ts'
import { useSeen } from './useSeen.ts'

const refusal = (words: string) => new ApiError(words, { kind: 'server', code: 500, hasWords: true })

// The last two columns are the messages of the first and second check; '' means that the write may
// go on.
it.each<[when: string, now: unknown, first: string, second: string]>([
  ['nothing has changed', 5, '', ''],
  ['a colleague has changed it', 7, '由 5 变为 7', ''],
  ['it is gone', undefined, '', ''],
  ['it isn’t for this user', refusal('没有权限'), '', ''],
  ['the backend is busy', refusal('系统繁忙'), '系统繁忙', '系统繁忙'],
  ['nobody answers', new ApiError('断网', { kind: 'transport', read: true }), '断网', '断网'],
])('lets a write go on or not, when %s', async (_when, now, ...said) => {
  const stock = useSeen(
    () => (now instanceof Error ? Promise.reject(now) : Promise.resolve(now as number | undefined)),
    (seen, is) => (seen === is ? '' : `由 ${seen} 变为 ${is}`),
  )
  stock.saw(5)
  // With 7, the first check stores what it read before it throws, so the second compares 7 with 7.
  for (const words of said)
    expect(
      await stock.check().then(
        () => '',
        ({ message }: Error) => message,
      ),
    ).toBe(words)
})
