/*
 * Checks how a site and a route are joined, how ids enter the query, and when a tenant falls back
 * to the default site. The cache of tenants lives as long as the module and is shared by these
 * tests, so cases that fetch need appids of their own. Expectations with location.origin hold only
 * while no other default server is configured.
 */
import { afterEach, expect, it, vi } from 'vitest'
import {
  buildExamLink,
  buildShuttleDriverTaskLink,
  buildSignLink,
  buildSiteLink,
  fetchTenantPublicMeta,
  resolveSiteBase,
} from './siteLinks.ts'

afterEach(() => void vi.unstubAllGlobals())

// In the third case the base loses "#/" and then its slash, the route loses its own "#/", and one
// "/#/" is put between them.
it.each([
  ['https://a.example/h5', 'apply/index?id=1', 'https://a.example/h5/#/apply/index?id=1'],
  [' https://a.example/h5// ', 'apply/index?id=1', 'https://a.example/h5/#/apply/index?id=1'],
  ['https://a.example/h5/#/', '#/apply/index?id=1', 'https://a.example/h5/#/apply/index?id=1'],
  ['https://a.example/h5#', '/', 'https://a.example/h5/#/'],
  ['https://a.example', 'HTTPS://b.example/x', 'HTTPS://b.example/x'],
  ['', 'x', `${location.origin}/#/x`],
])('joins site "%s" and route "%s"', (base, route, link) => {
  expect(buildSiteLink(base, route)).toBe(link)
})

it('encodes values and leaves out what is absent', () => {
  // The text " null " counts as no id, so `placeId` is left out altogether.
  expect(buildSignLink('https://a.example', 1001, ' null ')).toBe('https://a.example/#/apply/sign?id=1001')
  expect(buildSignLink('https://a.example', '1&2', 7)).toBe(
    'https://a.example/#/apply/sign?id=1%262&placeId=7',
  )
  expect(buildExamLink('https://a.example', 5, '')).toBe('https://a.example/#/exam/detail?examId=5')
  expect(buildShuttleDriverTaskLink('https://a.example', ' a&b= ')).toContain('?token=a%26b%3D')
})

it.each([
  ['系统繁忙', undefined],
  ['无权限查看该公众号', `${location.origin}/`],
  ['接口 not found', `${location.origin}/`],
])(
  'only a tenant without a site, or a backend that tells none, leads guests to the default one: "%s"',
  async (msg, site) => {
    vi.stubGlobal('fetch', async () => Response.json({ code: 500, msg }))
    // A rejection becomes undefined here, which resolveSiteBase itself never answers. The message
    // is part of the appid, so no case gets another's cached result.
    expect(await resolveSiteBase(`wx ${msg}`).catch(() => undefined)).toBe(site)
  },
)

it('asks for a tenant once, and again only after a failure', async () => {
  const ask = vi
    .fn<typeof fetch>(async () => Response.json({ code: 200, data: { baseUrl: ' https://a.example ' } }))
    .mockRejectedValueOnce(new TypeError())
  vi.stubGlobal('fetch', ask)
  await expect(resolveSiteBase('wx1')).rejects.toThrow('网络连接失败')
  // Both appids trim to one key, and the pending promise is cached before the reply comes, so the
  // two calls share one request.
  const both = await Promise.all([resolveSiteBase('wx1'), fetchTenantPublicMeta(' wx1 ')])
  expect(both).toMatchObject(['https://a.example/', { appid: 'wx1', baseUrl: 'https://a.example' }])
  expect(await resolveSiteBase('all')).toBe(`${location.origin}/`)
  // One failed request and one shared; "all" means no tenant and asks nothing.
  expect(ask).toHaveBeenCalledTimes(2)
})
