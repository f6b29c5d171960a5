/*
 * Holds replies back and releases them out of order, to show that neither an overtaken request nor
 * a closed sheet takes a link.
 */
import { expect, it } from 'vitest'
import { useShareLink } from './useShareLink.ts'

it('shows a link only on the sheet that asked for it, and only while that is open', async () => {
  const share = useShareLink()
  const replies: (() => void)[] = []
  const open = (title: string) =>
    share.open({ title }, () => new Promise((reply) => replies.push(() => reply({ url: title }))), '失败')

  const opened = [open('甲'), open('乙')]
  expect(share.sheet).toEqual({ title: '乙', loading: true })
  replies[1]!()
  await opened[1]
  // 甲 answers after 乙 has taken over the sheet, so its link is dropped.
  replies[0]!()
  await opened[0]
  expect(share.sheet).toEqual({ title: '乙', url: '乙', loading: false })

  const late = open('丙')
  share.close()
  replies[2]!()
  await late
  expect(share.sheet).toBeUndefined()
})
