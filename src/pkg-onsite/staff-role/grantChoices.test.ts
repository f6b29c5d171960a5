/*
 * Pins down which codes a tap on a module and the recommendations by role pick, with the built-in
 * catalogue and with one merged from a server reply.
 */
import { expect, it } from 'vitest'
import {
  findCatalogModule,
  moduleCatalog,
  type ModuleCatalogEntry as Module,
} from '@/stores/access/rights.ts'
import { mergeModuleCatalog } from '@/stores/access/mergeCatalog.ts'
import { recommendedPerms, toggleModule } from './grantChoices.ts'

it('one tap chooses what is regular in a module, or drops it; the rest stays as it was', () => {
  const [apply, fee] = ['core_apply', 'guest_fee'].map((code) => findCatalogModule(code)!) as [Module, Module]
  expect(toggleModule(['core_apply:order', 'x:y'], apply)).toEqual([
    'core_apply:order',
    'x:y',
    'core_apply:config',
    'core_apply:invoice_trip',
  ])
  // `guest_fee:payout` isn't regular, so the other three already make the module whole, and it
  // stays when they are dropped.
  const chosen = ['guest_fee:payout', 'guest_fee:guest', 'guest_fee:trip', 'guest_fee:pdf_template']
  expect(toggleModule(chosen, fee)).toEqual(['guest_fee:payout'])
})

it('never chooses a module of sensitive permissions at once', () => {
  expect(toggleModule([], findCatalogModule('ai_poster')!)).toBeUndefined()
})

it('recommends by role what can be granted; a controller gets all but what is sensitive to the server too', () => {
  const modules = mergeModuleCatalog([
    { code: 'seat', perms: [{ code: 'seat:manage', sensitive: true }] },
    { code: 'exhibitor_biz', perms: [{ code: 'exhibitor_biz:team' }] },
  ])
  // Role 4 also lists `exhibitor_biz:exhibitor`, but the merged catalogue doesn't have it, so it
  // is filtered out.
  expect(recommendedPerms(4, modules)).toEqual(['exhibitor_biz:team', 'core_apply:order'])
  // Neither 99 nor 6 has a list of its own, so both get the on-site codes.
  expect(recommendedPerms(99, modules)).toEqual(recommendedPerms(6, modules))
  expect(recommendedPerms(0, modules)).not.toContain('seat:manage')
  expect(recommendedPerms(0, moduleCatalog)).toContain('seat:manage')
})
