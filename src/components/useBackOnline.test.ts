/*
 * Switches the shared `online` flag off and on and counts which loads run again. Loads are left in
 * different states beforehand, and the order among those waiting is checked through the number of
 * calls.
 */
import { effectScope, nextTick, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { online } from '@/platform/network.ts'
import { useBackOnline } from './useBackOnline.ts'
import { useLoad } from './useLoad.ts'
import { usePagedList } from './usePagedList.ts'

async function loseNetwork() {
  // The tick after each value matters: off and on within one tick would look unchanged to the
  // watcher, and nothing would reload.
  for (const now of [false, true]) {
    online.value = now
    await nextTick()
  }
}

it('loads what failed, and nothing that is answered, closed or asked otherwise by now', async () => {
  // "busy" fails even with a network, so these loads are still missed when it returns.
  const load = vi.fn(async (name: string) => {
    if (!online.value || name === 'busy') throw new Error('没有网络')
  })
  let typed = 'typed'
  const scope = effectScope()
  const failed = useLoad(load, () => 'busy')
  const closed = useLoad(load, () => 'busy')
  const changed = useLoad(load, () => (typed === 'typed' ? 'busy' : typed))
  const gone = scope.run(() => useLoad(load, () => 'busy'))!
  const answered = useLoad(load, () => 'answered')
  const opened = ref(true)
  const ofSheet = usePagedList({ opened, load: async () => void (await load('busy')), key: String })
  for (const one of [failed, closed, changed, gone, answered, ofSheet]) await one.reload()
  closed.clear()
  opened.value = false
  scope.stop()
  // This load failed when asked for "busy"; its arguments differ now, so that failure no longer
  // counts.
  typed = 'half of a'
  load.mockClear()
  await loseNetwork()
  expect(load.mock.calls).toEqual([['busy']])
})

it('loads once what is part of several', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('没有网络')).mockResolvedValue('一号厅')
  const halls = useLoad(load)
  const chosen = vi.fn()
  const start = async () => (await halls.reload()) && chosen(halls.value)
  // Registered after `halls`, so it goes first. Its reload is under way when `halls` is looked at,
  // which keeps the total at two: the failure and one retry.
  useBackOnline(() => halls.state === 'failed', start)
  await start()
  await loseNetwork()
  await vi.waitFor(() => expect(chosen).toHaveBeenCalledWith('一号厅'))
  expect(load).toHaveBeenCalledTimes(2)
})

it('loads nothing until the tenant is named, nor in a network that has gone again meanwhile', async () => {
  const answers: (() => void)[] = []
  const load = vi.fn()
  const scope = effectScope()
  scope.run(() => {
    useBackOnline(
      () => true,
      () => new Promise<void>((resolve) => answers.push(resolve)),
      { namesTenant: true },
    )
    useBackOnline(() => true, load)
  })
  await loseNetwork()
  await loseNetwork()
  // Answers the round that the second loss made void. The timeout lets its continuation run out,
  // proving that it loads nothing; only the second round's answer releases the others.
  answers[0]!()
  await new Promise((resolve) => setTimeout(resolve))
  expect(load).not.toHaveBeenCalled()
  answers[1]!()
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(1))
  scope.stop()
})
