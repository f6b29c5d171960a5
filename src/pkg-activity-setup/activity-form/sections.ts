import { cleanFormId } from '@/services/format/id.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { rowsOf, textOf, textsOf, type Row } from '@/services/format/record.ts'
import type { ActivityBuildPreset } from './setupTables.ts'

/** A content template: the tiles that a new microsite begins with. */
export const toCmsTemplate = (row: Row) => ({
  ...textsOf(row, 'name', 'templateCode'),
  id: cleanFormId(row.id),
  items: rowsOf(row.items),
})
export type CmsTemplate = ReturnType<typeof toCmsTemplate>

/** One of its tiles, to be taken or left out */
export type CmsSection = ReturnType<typeof toSection>

const toSection = (row: Row, index: number) => ({
  ...textsOf(row, 'model', 'mobileIcon', 'color'),
  /** Empty: the backend knows it by its words */
  id: cleanFormId(row.id),
  title: textOf(row.title) || `板块${index + 1}`,
  paixu: toNumberOr(row.paixu, index + 1),
  selected: true,
})

export function sectionsOfTemplate(
  { items }: CmsTemplate,
  mode: ActivityBuildPreset['sectionMode'] = 'all',
): CmsSection[] {
  const sections = items.filter(({ pid }) => !cleanFormId(pid)).map(toSection)
  if (mode === 'all' || sections.length <= 4) return sections
  const opens = sections.some(({ model }) => model)
  return sections.map((one, n) => ({ ...one, selected: opens ? one.model !== '' : n === 0 }))
}

/** By the first keyword that any name holds; else the first of them. */
export function matchTemplateByKeywords(
  templates: readonly CmsTemplate[],
  { templateKeywords }: ActivityBuildPreset,
): CmsTemplate | undefined {
  const found = templateKeywords
    .map((word) => templates.find(({ name }) => name.toLowerCase().includes(word.toLowerCase())))
    .find(Boolean)
  return found ?? templates[0]
}

/** What is taken, in its order; the backend's own ids are numbers. */
export function buildSections(sections: readonly CmsSection[]) {
  const taken = sections.filter(({ selected }) => selected)
  const isNumber = (id: string) => /^\d+$/.test(id)
  if (!taken.length) return {}
  return {
    cmsItemIds: taken.map(({ id }) => id).filter(isNumber),
    cmsItems: taken.map(({ id, title, model, mobileIcon, color }, n) => ({
      id: isNumber(id) ? id : null,
      title,
      model,
      mobileIcon,
      color,
      paixu: n + 1,
    })),
  }
}
