import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { useSiteStyle } from '@/components/useSiteStyle.ts'
import { getScheduleTemplate, updateScheduleTemplate } from '@/services/api/agenda.ts'
import { joined } from '@/services/format/facts.ts'

const scheduleTemplateOptions = [
  { value: 'classic', label: '经典学术版', desc: '稳重表格式时间轴，适合多分会场综合学术年会' },
  { value: 'modern', label: '现代卡片版', desc: '清爽高颜值卡片流，突出讲者头像与重点时段' },
  { value: 'new', label: '新版紧凑版', desc: '高信息密度分组折叠，适合百场以上大型峰会' },
]

/** How attendees see the agenda on the conference's site. */
export function useDisplayStyle(page: PageState) {
  const { style, change } = useSiteStyle({
    async load() {
      const { scheduleTemplate, data, result } = await getScheduleTemplate(page.activityId, page.at)
      return scheduleTemplate ?? data ?? result
    },
    save: (value) => updateScheduleTemplate(page.activityId, value, page.at),
    done: '前台日程风格已更新',
    failed: '更新日程风格失败',
  })
  const opened = ref(false)

  const nameOf = (value: string) =>
    scheduleTemplateOptions.find((option) => option.value === value)?.label.replace('版', '') ?? '经典'

  return reactive({
    ...{ style, opened, change },
    options: computed(() =>
      scheduleTemplateOptions.map(({ value, label, desc }) => ({
        value,
        label,
        desc: joined(value === style.value && '当前使用', desc),
      })),
    ),
    /** Absent until it is known */
    name: computed(() => style.value && nameOf(style.value)),
  })
}
