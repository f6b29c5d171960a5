/*
 * Offers the agenda styles as options, with the current one marked in its description, and passes
 * on the function that changes the style.
 */
import { computed, reactive, ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'
import { scheduleTemplateOptions, useScheduleStyle } from '@/components/useScheduleStyle.ts'
import { joined } from '@/services/format/facts.ts'

/** The choice of how attendees see the agenda. */
export function useDisplayStyle(page: PageState) {
  const words = { done: '前台日程风格已更新', failed: '更新日程风格失败' }
  const { style, change } = useScheduleStyle(page, words)
  const opened = ref(false)

  // Drops the first "版" from the label, so "经典版" would read "经典", which is also the name given to
  // a value that no option has.
  const nameOf = (value: string) =>
    scheduleTemplateOptions.find((option) => option.value === value)?.label.replace('版', '') ?? '经典'

  return reactive({
    style,
    opened,
    change,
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
