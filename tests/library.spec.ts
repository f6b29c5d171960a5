/*
 * Tests the media library: finding, playing and deleting files, uploading to an account, and what
 * is said when an upload or a sound fails. The totals in the heading serve as the measure
 * throughout, since they show what the backend really stored whatever a message claimed.
 */
import { expect, openAs, press, said, test } from './walk.ts'

const address = '/pkg-media/oss-library/index'
const png = { name: '海报.png', mimeType: 'image/png', buffer: Buffer.from('x') }

test('an account’s files are found, played and removed by name', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address)
  await said(page, '云杉医学会 · 50 个')
  await press(page, '音频')
  await press(page, '会歌.wav')
  // Asks the audio element itself whether it is playing. Playback starts some time after the
  // press, so the answer is polled.
  const sound = () => page.locator('audio').evaluate((audio: HTMLAudioElement) => !audio.paused)
  await press(page, '开始试播')
  await expect.poll(sound).toBe(true)
  await press(page, '关闭')
  // Closing must take the element out of the page, as a sound left behind could go on playing.
  await expect(page.locator('audio')).toHaveCount(0)

  await press(page, '全部')
  await page.getByPlaceholder('搜索素材文件名或链接关键词').fill('会场导览')
  await press(page, '查询')
  await press(page, '批量管理')
  // Selects what the search has left, which is one file. The total falls from 50 to 49.
  await press(page, '全选')
  await press(page, '批量删除 (1)')
  await said(page, /确定删除选中的 1 条素材记录吗？「会场导览.webm」/)
  await press(page, '确认删除')
  await said(page, '已批量移除 1 条')
  await said(page, '当前筛选条件下暂无已加载素材')
  await press(page, '查看全部')
  await said(page, '云杉医学会 · 49 个')
})

test('the files of all accounts show together; what is uploaded goes to a chosen one', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/mine/index')
  await press(page, /云杉医学会/)
  await press(page, '全部公众号')
  await said(page, '已切换：全部公众号')
  // The conference in use belongs to one account
  await page.goto('/#/pkg-media/photo-live/index?activityId=2001')
  await said(page, '海岬产业论坛')
  await page.goto('/#/pages/mine/index')
  await press(page, '云素材库')
  await said(page, '全部公众号 · 55 个')
  await press(page, '传图')
  // The chooser opens only after an account is picked, so waiting starts just before that.
  const chooser = page.waitForEvent('filechooser')
  await press(page, '海岬论坛')
  await (await chooser).setFiles([png])
  await said(page, '图片上传成功')
  await said(page, '全部公众号 · 56 个')
  const calls = (await sandbox.log('sys/oss')).map(({ path, appid }) => `${path} ${appid}`)
  // The listing carries an empty appid, hence the space at its end, and the upload that of the
  // chosen account. A Set is compared because the list is read more than once.
  expect(new Set(calls)).toEqual(new Set(['/sys/oss/list ', '/sys/oss/upload wxdemo0000000002']))
})

test('an upload whose reply is lost isn’t called failed', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', address)
  await said(page, '云杉医学会 · 50 个')
  // One fault is set for a whole batch, so it hits one file and the others go through.
  async function upload(count: number, fault: object) {
    await sandbox.set('fault', { path: 'sys/oss/upload', ...fault })
    const chooser = page.waitForEvent('filechooser')
    await press(page, '传图')
    await (await chooser).setFiles(Array.from({ length: count }, () => png))
  }
  await upload(3, { refuse: '图片格式有误' })
  await said(page, '已上传 2 张素材，1 张未上传')
  await said(page, '云杉医学会 · 52 个')
  await upload(3, { lose: true })
  await said(page, '已上传 2 张素材，1 张未确认')
  // The file without a reply was stored as well: 52 + 3 = 55. After the refusal above it was 50 +
  // 2 = 52.
  await said(page, '云杉医学会 · 55 个')
  await upload(1, { lose: true })
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await said(page, '云杉医学会 · 56 个')
})

test('a sound that couldn’t load plays once the network is back', async ({ page, sandbox }) => {
  await page.route(/\.wav$/, (route) => route.abort())
  await openAs(page, sandbox, 'admin', address)
  await press(page, '音频')
  await press(page, '会歌.wav')
  await said(page, '音频加载失败，可点击下方「外部打开」试听')
  await page.unroute(/\.wav$/)
  await press(page, '开始试播')
  await said(page, '暂停试播')
  await expect(page.getByText('音频加载失败')).toHaveCount(0)
})
