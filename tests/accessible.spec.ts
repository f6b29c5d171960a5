/*
 * Opens the app in a browser as an admin and looks for what would shut somebody out. One test per
 * route lets axe judge the page and the sheets and tabs that its keys lead to; the others measure
 * the layout with larger text, on small or sideways screens, and try the keyboard. `faultsOnTop`,
 * `pressNext` and `cutOff` run inside the page, so they can use nothing from this module: what
 * they need is passed in, and plain values come back.
 */
import type { Page } from '@playwright/test'
import { addressOf, routes, type RoutePath } from '../src/platform/routes.ts'
import { expect, openAs, press, scan, tab, test } from './walk.ts'

/**
 * Just the parts of axe's answer that are read here.
 */
interface Fault {
  id: string
  nodes: { html: string; any: { data?: { messageKey?: string } }[] }[]
}
/**
 * Exists only in the page, where an init script puts it.
 */
declare const axe: { run: (part: Element, options: object) => Promise<{ violations: Fault[] }> }

/** What some pages are about, beside the conference */
const queries: Partial<Record<RoutePath, Record<string, string | number>>> = {
  'pages/invite/join': { code: 'STF8K2M4Q7A' },
  'pkg-stage-academic/guest-dossier/index': { id: 40001 },
  'pkg-ops-biz/apply/detail': { id: 7001 },
  'pkg-ops-biz/exam/questions': { examId: 801 },
  'pkg-ops-biz/exam/results': { examId: 801 },
}

/** What is wrong with the sheet on top; without one, with the page. */
async function faultsOnTop() {
  // The last visible one in the document counts as the top. A sheet beneath it isn't judged until
  // it is on top itself.
  const sheet = [...document.querySelectorAll('[aria-modal]')].findLast((one) => one.checkVisibility())
  const { violations } = await axe.run(sheet ?? document.body, {
    runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
    resultTypes: ['violations'],
  })
  return violations.flatMap(({ id, nodes }) =>
    nodes
      // Half under a dock, until one scrolls
      .filter(({ any }) => !any.some(({ data }) => data?.messageKey === 'partiallyObscured'))
      // A day of the room calendar: its cell has room for two figures, its name says which room, day and price
      .filter(({ html }) => id !== 'label-content-name-mismatch' || !/ 余 | 未铺房/.test(html))
      .map(({ html }) => `${id}: ${html}`),
  )
}

/**
 * Presses the next key that may open a sheet, then the next tab, and answers what it says. Figures in it may change. Of
 * many rows alike the first two stand for all.
 */
function pressNext(pressed: string[]) {
  const isLike = (row: Element, other?: Element | null) =>
    other?.tagName === row.tagName && other.className === row.className
  // A row is repeated if the two before it have the same tag and class, or if that holds for
  // something around it, up to `.under`. Of five rows alike, the keys in the third to fifth are
  // skipped. The climb ends because the keys are looked for inside `.under`.
  const isRepeated = (row: Element): boolean =>
    !row.matches('.under') &&
    ((isLike(row, row.previousElementSibling) &&
      isLike(row, row.previousElementSibling?.previousElementSibling)) ||
      isRepeated(row.parentElement!))
  // "Open 12" and "Open 3" are both "Open". Otherwise a count that changes would make a pressed
  // key look new, and the walk might not end.
  const nameOf = (key: Element) => (key.ariaLabel ?? key.textContent).replace(/[\d\s]+/g, '')
  const isNew = (key: Element) => key.checkVisibility() && !pressed.includes(nameOf(key))
  const keys = [...document.querySelectorAll<HTMLButtonElement>('.under button:enabled')].filter(isNew)
  // Plain keys come first, and a tab only when none is left, so what a tab shows is worked through
  // before the next one opens. Toggles and keys that unfold something are left alone, and so are
  // the ways off the page.
  const key =
    keys.find(
      (one) =>
        !one.matches('[role], [aria-pressed], [aria-expanded], .back, .tabbar *') &&
        !isRepeated(one.parentElement!),
    ) ?? keys.find((one) => one.role === 'tab')
  key?.click()
  // Undefined once nothing new is left, which ends the walk.
  return key && nameOf(key)
}

for (const { path, ...route } of routes)
  test(`no page, tab or sheet shuts anybody out: ${path}`, async ({ page, sandbox }) => {
    test.setTimeout(60_000)
    const address = addressOf(path, 'tab' in route ? {} : { activityId: 1001, ...queries[path] })
    // Before the app is opened, since an init script runs only in documents that load after it was
    // added.
    await page.addInitScript({ path: 'node_modules/axe-core/axe.min.js' })
    await openAs(page, sandbox, 'admin', address)
    await expect(page.locator('.screen:visible')).toBeVisible()

    const sheet = page.locator('[aria-modal]:visible')
    const closeSheets = async () => {
      // Sheets may lie on one another, so one Escape might not do.
      while (await sheet.count()) await page.keyboard.press('Escape')
    }
    /** A key has led to another page, over this one or in its place. */
    const comeBack = async () => {
      await closeSheets()
      // The back key is tried first. If it is missing or leads elsewhere, the address isn't
      // reached within 300 ms and is set by hand.
      const back = page.locator('.back:visible')
      if (await back.count()) await back.click()
      await page
        .waitForURL(`**/#${address}`, { timeout: 300 })
        .catch(() => page.evaluate((hash) => void (location.hash = hash), address))
    }
    // The same fault turns up after many presses, and is listed once.
    const faults = new Set<string>()
    const pressed: string[] = []
    // The first round has pressed nothing and judges the page as it opens. Its empty name goes on
    // the list too, so keys that show nothing but figures count as pressed.
    for (let key: string | undefined = ''; key !== undefined; key = await page.evaluate(pressNext, pressed)) {
      pressed.push(key)
      await page.waitForTimeout(50) // what opens does so at once
      if (!page.url().endsWith(address)) await comeBack()
      // Axe would otherwise judge a page that is still loading.
      await expect(page.locator('.wait:visible')).toHaveCount(0)
      for (const fault of await page.evaluate(faultsOnTop)) faults.add(fault)
      await closeSheets()
    }
    expect([...faults]).toEqual([])
  })

/** Names that end in "…" though they are short, and keys beyond the edge. */
function cutOff() {
  const visible = (selector: string) =>
    [...document.querySelectorAll<HTMLElement>(selector)].filter((one) => one.checkVisibility())
  // The edge is that of the screen shown, so the keys' right sides are compared with it and not
  // with the window.
  const { right } = visible('.screen')[0]!.getBoundingClientRect()
  return [
    ...visible('.who > .cut:first-child').filter(
      ({ textContent, scrollWidth, clientWidth }) => textContent.length < 5 && scrollWidth > clientWidth + 1,
    ),
    ...visible('.key, .seg > *, .bar-tools button').filter(
      (key) => key.getBoundingClientRect().right > right,
    ),
  ].map(({ textContent }) => textContent)
}

/** As Android's web views do: whatever a page says, all of it */
const enlargeText = (page: Page, size: string) =>
  page.addStyleTag({ content: `* { -webkit-text-size-adjust: ${size} !important }` })

test('with the phone’s text at 130 %, names and times stay whole, and keys in reach', async ({
  page,
  sandbox,
}) => {
  // The second entry is the tab to open before measuring.
  const pages: [RoutePath, tab?: string][] = [
    ['pkg-onsite/sign-center/index'],
    ['pkg-onsite/staff-role/index'],
    ['pkg-stage-academic/guest-crm/index'],
    ['pkg-stage-academic/stage-console/index', '交件/外屏'],
    ['pkg-finance/invoice/index', '抬头库'],
    ['pkg-finance/pay-log/index'],
    ['pkg-logistics/hotel/room-calendar'],
  ]
  // The larger text is set once, in the loaded document. The addresses below differ only after the
  // "#", which loads no new document, so the style stays.
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  await enlargeText(page, '130%')
  for (const [path, name] of pages) {
    await page.goto(`/#${addressOf(path, { activityId: 1001 })}`)
    if (name) await tab(page, name)
    // Without a key on show, and with placeholders still there, nothing would be measured and the
    // page would pass.
    await expect(page.locator('.screen:visible .key').first()).toBeVisible()
    await expect(page.locator('.wait:visible')).toHaveCount(0)
    expect(await page.evaluate(cutOff), path).toEqual([])
  }
  await page.goto(`/#${addressOf('pkg-stage-academic/schedule/index', { activityId: 1001 })}`)
  const time = page.locator('.timed > time').first()
  expect(await time.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
})

test('at the door, text of 160 % leaves names whole, and the one word of a result in one line', async ({
  page,
  sandbox,
}) => {
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  await enlargeText(page, '160%')
  await expect(page.getByRole('button', { name: '加载更多' })).toBeVisible()
  expect(await page.evaluate(cutOff)).toEqual([])

  await page.goto('/#/pkg-onsite/sign-center/index?activityId=1001')
  await press(page, '主会场')
  await expect(page.locator('.who').first()).toBeVisible()
  expect(await page.evaluate(cutOff)).toEqual([])
  await scan(page, 'KZ-01')
  // Two characters side by side are about twice as wide as high. Broken into two lines they would
  // be higher than wide, and fall below 1.5.
  const word = (await page.getByText('通过', { exact: true }).boundingBox())!
  expect(word.width).toBeGreaterThan(word.height * 1.5)
  const note = page.getByText('备注提醒：需轮椅通道', { exact: true })
  await expect(note).toBeInViewport({ ratio: 1 })
  // A long one leaves the name free
  const top = await note.evaluate((one) => {
    // Measured in the same step, with the note nine times as long. It may reach into the lowest
    // fifth of the name's box: with a name from 200 to 250 px, it has to begin below 240.
    one.textContent = one.textContent.repeat(9)
    return one.getBoundingClientRect().top
  })
  const name = (await page.getByRole('heading', { name: '陈一诺' }).boundingBox())!
  expect(top).toBeGreaterThan(name.y + name.height * 0.8)
})

test('what the browser enlarges becomes larger, and keys stay in reach', async ({ page, sandbox }) => {
  await page.setViewportSize({ width: 195, height: 422 }) // 390 px at 200 %
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  for (const path of [
    'pages/home/index',
    'pkg-logistics/shuttle/index',
    'pkg-ops-biz/exhibitor/index',
  ] as const) {
    await page.goto(`/#${addressOf(path, { activityId: 1001 })}`)
    await expect(page.locator('.screen:visible .key').first()).toBeVisible()
    await expect(page.locator('.wait:visible')).toHaveCount(0)
    expect(await page.evaluate(cutOff), path).toEqual([])
  }
  // Text that shrank with the width of the window would gain nothing from being enlarged, so its
  // size in CSS pixels has to hold at half the width.
  const size = await page.evaluate(() => parseFloat(getComputedStyle(document.body).fontSize))
  expect(size).toBeGreaterThan(13)
})

test('on a phone that lies on its side, keys stand beside what is read', async ({ page, sandbox }) => {
  await page.setViewportSize({ width: 780, height: 360 })
  await openAs(page, sandbox, 'admin', '/pkg-onsite/sign-center/index?activityId=1001')
  await press(page, '主会场')
  const key = page.getByRole('button', { name: '极速扫码签到' })
  await expect(key).toBeInViewport({ ratio: 1 })
  const heightOf = (part: string) => page.locator(part).evaluate(({ clientHeight }) => clientHeight)
  // More than 250 of the 360 px are left to read in, which keys placed underneath would eat into.
  expect(await heightOf('.read:visible')).toBeGreaterThan(250)
  await scan(page, 'KZ-01')
  await expect(page.getByText('备注提醒：需轮椅通道', { exact: true })).toBeInViewport()
  // After the scan there may be two keys of this name, and a locator that matches both would fail
  // the check.
  await expect(key.last()).toBeInViewport({ ratio: 1 })

  await page.goto('/#/pkg-onsite/exception-event/index?activityId=1001')
  await press(page, '上报异常')
  await expect(page.getByRole('button', { name: '提交工单' })).toBeInViewport({ ratio: 1 })
  expect(await heightOf('.sheet .form')).toBeGreaterThan(200)
})

test('by keyboard, the name of a record opens it', async ({ page, sandbox }) => {
  const lists: [RoutePath, string][] = [
    ['pkg-media/hour-log/index', '陈一诺'],
    ['pkg-media/vod-training/index', '陈一诺'],
    ['pkg-ops-biz/exam/results', '陈一诺'],
    ['pkg-stage-academic/paper/index', '主动脉瓣狭窄影像学特征分析一例'],
    ['pkg-ops-biz/exhibitor/index', '云杉医疗器械'],
    ['pkg-logistics/seat/index', '陈一诺'],
  ]
  await openAs(page, sandbox, 'admin', '/pages/home/index')
  for (const [path, name] of lists) {
    await page.evaluate(
      (hash) => void (location.hash = hash),
      addressOf(path, { activityId: 1001, ...queries[path] }),
    )
    // Focuses the name and sends Enter, without a pointer, so it passes only if the name is a real
    // key that answers the keyboard.
    await page.getByRole('button', { name }).first().press('Enter')
    await expect(page.getByRole('dialog')).toBeVisible()
    await page.keyboard.press('Escape')
  }
})
