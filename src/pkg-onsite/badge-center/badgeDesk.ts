import type { Ref } from 'vue'
import type { PageState } from '@/components/page/usePage.ts'

/** What all parts of the badge page work with. */
export interface BadgeDesk {
  page: PageState
  /** One change, or one print, at a time */
  lock: Ref<boolean>
}
