import { staffRolePresets } from './labels.ts'
import { isMobile } from './mobile.ts'

interface Staff {
  username: string
  workPlace: string
  roleTitle: string
}

const isPost = ({ workPlace, roleTitle }: Staff) =>
  workPlace === roleTitle || staffRolePresets.some(({ label }) => label === workPlace)

/** Whoever was added by number alone may have their name where the work place belongs. Empty: it's a place. */
export const nameInWorkPlace = (staff: Staff) =>
  isMobile(staff.username) &&
  staff.workPlace.length <= 8 &&
  !/[楼厅台区口室门排组岗]/.test(staff.workPlace) &&
  !isPost(staff)
    ? staff.workPlace
    : ''
