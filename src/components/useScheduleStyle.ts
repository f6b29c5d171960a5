/*
 * Lists the agenda layouts that staff can choose from, and hands useSiteStyle the calls that read
 * and write the choice for the page's conference.
 */
import { getScheduleTemplate, updateScheduleTemplate } from '@/services/api/agenda.ts'
import type { PageState } from './page/usePage.ts'
import { useSiteStyle } from './useSiteStyle.ts'

/**
 * useSiteStyle falls back to 'classic', so that value has to stay among these.
 */
export const scheduleTemplateOptions = [
  { value: 'classic', label: '经典学术版', desc: '稳重表格式时间轴，适合多分会场综合学术年会' },
  { value: 'modern', label: '现代卡片版', desc: '清爽高颜值卡片流，突出讲者头像与重点时段' },
  { value: 'new', label: '新版紧凑版', desc: '高信息密度分组折叠，适合百场以上大型峰会' },
]

/** How attendees see the agenda on the conference's site. */
export const useScheduleStyle = (page: PageState, words: { done: string; failed: string }) =>
  useSiteStyle({
    async load() {
      // The first field that is neither null nor undefined wins; an empty string still counts.
      const { scheduleTemplate, data, result } = await getScheduleTemplate(page.activityId, page.at)
      return scheduleTemplate ?? data ?? result
    },
    save: (value) => updateScheduleTemplate(page.activityId, value, page.at),
    ...words,
  })
