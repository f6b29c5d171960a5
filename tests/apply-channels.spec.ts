/*
 * Drives a conference's channel page in a browser against a sandbox backend, through hiding,
 * copying, deleting, editing and creating channels. Between clicks the sandbox loses or drops
 * replies and a colleague changes the data; the tests then compare what the page says with the
 * requests that were logged. A fault or a colleague's change has to be in place before the click
 * that is meant to run into it.
 */
import type { Page } from '@playwright/test'
import { expect, openAs, press, said, tab, test } from './walk.ts'

const channels = '/pkg-activity-setup/apply-channels/index?activityId=1001'
const family = '/apply/applyactivitychannelconfig'
const card = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text })
/**
 * Anchored at both ends, so a count of 1 cannot match inside 11.
 */
const figure = (page: Page, count: number, name: string) =>
  expect(page.getByText(new RegExp(`^${count}\\s*${name}$`))).toBeVisible()

test('staff count anew, hide a channel, and are told whom a deletion concerns now', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', channels)
  await said(page, '阶梯·标准价')
  await expect(page.getByRole('article')).toHaveCount(3)
  await press(page, '校准人数')
  await said(page, '已校准 1 个通道人数')
  await said(page, '已报 14 / 200 人')

  await card(page, '基层代表').getByRole('button', { name: '设为隐藏' }).click()
  await press(page, '确定')
  await said(page, '通道已隐藏')
  const [hidden] = await sandbox.log(`${family}/update`)
  // The value is compared as the whole body: hiding sends the flag and the ids, and no price or
  // text that could overwrite newer ones.
  expect(hidden).toHaveProperty('body', { id: '12', activityId: '1001', pid: null, isShow: 0 })

  // The reply is lost: what holds now is shown, and one copy was made
  await sandbox.set('fault', { path: `${family}/copy`, lose: true })
  await card(page, '特邀嘉宾').getByRole('button', { name: '更多' }).click()
  await press(page, '复制通道')
  await press(page, '确定')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await expect(card(page, '特邀嘉宾 副本')).toHaveCount(1)
  expect(await sandbox.log(`${family}/copy`)).toHaveLength(1)

  await sandbox.colleague(`${family}/update`, { id: 13, currentNumber: 7 })
  const remove = async () => {
    // By now the copy contains this text too, so two cards match and a click without first() would
    // fail as ambiguous.
    await card(page, '特邀嘉宾').first().getByRole('button', { name: '更多' }).click()
    await press(page, '删除通道')
  }
  // While the channel cannot be read again, no deletion is offered. Once it can, the question
  // names the colleague's 7.
  await sandbox.set('fault', { path: `${family}/findBy`, drop: true, times: 3 })
  await remove()
  await said(page, /网络/)
  await remove()
  await said(page, '当前已有 7 条有效报名记录')
  await press(page, '取消')
  expect(await sandbox.log(`${family}/delete`)).toHaveLength(0)
})

test('an edit changes what was typed, whatever a colleague changes meanwhile', async ({ page, sandbox }) => {
  await openAs(page, sandbox, 'admin', channels)
  await card(page, '基层代表').getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('面向人群').fill('仅限县区')
  await sandbox.colleague(`${family}/update`, { id: 12, price: 450, pcOnly: 'kept', description: '限基层' })
  await press(page, '保存通道修改')
  // Both sides changed the description, so the first save stops and shows the colleague's text,
  // and the second goes through. The price was not typed here, so 450 survives.
  await said(page, '通道说明已变为「限基层」，请核对后再保存')
  await press(page, '保存通道修改')
  await said(page, '通道配置已更新')
  await said(page, '¥450.00')
  const { applyActivityChannelConfig } = await sandbox.colleague(`${family}/info/12`)
  expect(applyActivityChannelConfig).toMatchObject({ description: '仅限县区', price: 450, pcOnly: 'kept' })
  // The log holds the colleague's call as well, so the page's own is the second entry.
  const [, sent] = await sandbox.log(`${family}/update`)
  expect(sent).not.toHaveProperty('body.currentNumber')
})

test('a new channel whose reply is lost is made once, and paid the way the account can be', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', channels.replace('1001', '2001'))
  await press(page, '立即创建首个报名通道')
  await page.getByRole('textbox', { name: /^通道名称/ }).fill('普通代表')
  await press(page, '早鸟 / 多阶段阶梯切价')
  await said(page, '切价预览：早鸟价(¥100.00/限50人')
  await tab(page, '支付与规则')
  await page.getByRole('switch', { name: '微信支付' }).click()
  await expect(page.getByRole('button', { name: '富友聚合' })).toHaveAttribute('aria-pressed', 'true')
  await sandbox.set('fault', { path: `${family}/save`, lose: true })
  await press(page, '创建报名通道')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  // Either label will do, since the form may by now be editing the channel that was saved. This
  // press must not send a second save.
  await press(page, /创建报名通道|保存通道修改/)
  await said(page, '阶梯·早鸟价')
  await expect(page.getByRole('article')).toHaveCount(1)
  expect(await sandbox.log(`${family}/save`)).toHaveLength(1)
  await figure(page, 1, '收费通道')
})
