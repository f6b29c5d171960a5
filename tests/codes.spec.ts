/*
 * Checks that the invite page takes a code from a camera or from a scanner that acts as a
 * keyboard. Both tests open the page with the same helper and read the result in the invite field.
 */
import type { Page } from '@playwright/test'
import { giveCamera, holdUp } from './camera.ts'
import { expect, test } from './walk.ts'

async function openInvite(page: Page) {
  await page.goto('/#/pages/invite/join')
  await page.getByRole('button', { name: '同意并继续' }).tap()
}
const inviteField = (page: Page) => page.getByRole('textbox', { name: '本场邀请码' })

test('the camera reads QR and bar codes', async ({ page }) => {
  await giveCamera(page)
  await openInvite(page)
  const hosts = new Set<string>()
  // The set fills from here on, while the reader loads and works; at the end only the page's own
  // host may be in it, so a reader fetched from elsewhere would fail.
  page.on('request', (request) => hosts.add(new URL(request.url()).host))
  for (const [code, format] of [
    ['KZN_STAFF_INVITE:STF中A%2B1', 'QRCode'],
    ['STF00000128', 'Code128'],
  ] as const) {
    await holdUp(page, code, format)
    await page.getByRole('button', { name: '扫码', exact: true }).tap()
    const invite = code.replace('KZN_STAFF_INVITE:', '')
    await expect(inviteField(page)).toHaveValue(invite, { timeout: 15_000 }) // the reader loads first
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  hosts.delete('') // pictures of the test
  expect([...hosts]).toEqual([new URL(page.url()).host])
})

test('a hand scanner types into the sheet, not into what has the focus', async ({ page }) => {
  await openInvite(page)
  const open = page.getByRole('button', { name: '扫码', exact: true })
  const sheet = page.getByRole('dialog')
  for (const [focused, code] of [
    [sheet.getByRole('textbox'), 'STF 00000001'],
    [sheet.getByRole('button', { name: '一键粘贴' }), 'STF 00000002'],
  ] as const) {
    await open.tap()
    await expect(sheet.getByText('支持 USB / 蓝牙扫码枪')).toBeVisible() // there is no camera
    // Focus on a button is the hard case: no field takes the characters, yet the code must arrive
    // whole, with its space.
    await focused.focus()
    await page.keyboard.type(code)
    await page.keyboard.press('Enter')
    await expect(inviteField(page)).toHaveValue(code)
    await expect(sheet).toHaveCount(0)
  }
})
