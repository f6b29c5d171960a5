/*
 * Fills in the quality scores of a conference while a colleague writes to the same form through
 * the sandbox. The tests follow a value from the field, through recalculation and change of tab,
 * to the submitted body, where untouched scores must be those stored now and touched ones those
 * typed here. Faults cover a form that can't be read again, a lost reply and a ledger that is
 * refused. The colleague's submissions land in the same log as the page's, so the expected counts
 * include them.
 */
import { expect, openAs, press, said, tab, test } from './walk.ts'

const QUALITY = '/pkg-finance/activity-settle/index?activityId=1001&tab=evaluation'
const FORM = '/activity/activityevaluation'

test('scores stay until they are submitted; those that nobody touched go out as they are now', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', QUALITY)
  const catering = page.getByLabel('餐饮住宿得分')
  await catering.fill('20')
  // Leaving the field is what brings 20 down to the maximum of 15.
  await catering.blur()
  await expect(catering).toHaveValue('15')
  await catering.fill('14')
  await press(page, '重算汇总')
  await said(page, '评分汇总已重算')
  await tab(page, /^本场结算台账/)
  await tab(page, /^质量评分/)
  await expect(catering).toHaveValue('14')

  await page.getByLabel('接送交通得分').fill('13')
  await said(page, '已评 6/6 细项 · 已全部填完')
  // This criterion is not touched on the page, so the page's submission must carry the colleague's
  // values at index 0.
  const theirs = { activityId: '1001', templateId: '1', criteriaId: '11', score: 17, remark: '早高峰排队' }
  await sandbox.colleague(`${FORM}/submitEvaluation?activityId=1001`, [theirs])
  await sandbox.set('fault', { path: 'getEvaluationForm', refuse: '系统繁忙' })
  await press(page, '提交评分')
  await said(page, '系统繁忙')
  await press(page, '提交评分')
  await said(page, '评分已提交并刷新汇总')
  await expect(page.getByRole('tab', { name: '质量评分 (90%)' })).toBeVisible()
  await said(page, '标杆优质')
  const sent = (await sandbox.log('submitEvaluation')).map(({ body }): Record<string, object> => body)
  // One entry is the colleague's and one the page's. The attempt that could not read the form
  // again has sent nothing.
  expect(sent).toHaveLength(2)
  expect(sent[1]).toMatchObject({ 0: theirs, 4: { criteriaId: '31', score: 14 }, 5: { score: 13 } })
})

test('what a colleague has written of the same score is told before it is written over', async ({
  page,
  sandbox,
}) => {
  const rate = (criteriaId: string, remark: string) => {
    const theirs = { activityId: '1001', templateId: '1', criteriaId, score: 17, remark }
    return sandbox.colleague(`${FORM}/submitEvaluation?activityId=1001`, [theirs])
  }
  await openAs(page, sandbox, 'admin', QUALITY)
  await page.getByLabel('签到组织备注').fill('响应及时')
  await page.getByLabel('会场服务备注').fill('茶歇不足')
  await rate('11', '早高峰排队')
  // Recalculating brings in the colleague's remark. The clash is told here already, before
  // anything is submitted.
  await press(page, '重算汇总')
  await said(page, '「签到组织」备注已变为「早高峰排队」，请核对后再保存')
  // This clash arises later, so it is the submission that has to notice it.
  await rate('12', '空调故障')
  await press(page, '提交评分')
  await press(page, '暂存提交')
  await said(page, '「会场服务」备注已变为「空调故障」，请核对后再保存')
  expect(await sandbox.log('submitEvaluation')).toHaveLength(2) // both are the colleague's
})

test('whoever only rates needs no ledger', async ({ page, sandbox }) => {
  await sandbox.set('fault', { path: 'activitysettle/list', times: 9, refuse: '无权查看结算单' })
  await openAs(page, sandbox, 'admin', QUALITY)
  // 80% of the maximum: 15 × 0.8 = 12, which the report shows at the end.
  await page.getByRole('group', { name: '餐饮住宿' }).getByRole('button', { name: '8折' }).click()
  await page.getByLabel('接送交通备注').fill('待司机确认')
  await press(page, '提交评分')
  await said(page, /当前已填 5\/6 项（仍有 1 项未评/)
  await sandbox.set('fault', { path: 'submitEvaluation', lose: true })
  await press(page, '暂存提交')
  await said(page, '网络中断，结果未确认，请核对后再操作')
  await press(page, '提交评分')
  await press(page, '暂存提交')
  await said(page, '评分已提交并刷新汇总')
  await expect(page.getByRole('tab', { name: '质量评分 (76%)' })).toBeVisible()
  await expect(page.getByLabel('接送交通备注')).toHaveValue('待司机确认')
  await press(page, '详细报告')
  await said(page, '12 / 15')
  // These verdicts need the ledger, which is refused here. Without it none may appear.
  await expect(page.getByText(/标杆优质|薄利优质|质量风险|低质亏损/)).toHaveCount(0)
})
